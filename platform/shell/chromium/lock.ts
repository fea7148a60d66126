import { createHash } from 'node:crypto'
import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { connect, createServer } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'

/**
 * One client per data folder. The lock is a local socket, so it ends with its process, and a second
 * client tells the first of itself through it.
 */
export function takeLock(dataDir: string, onSecond: () => void): boolean {
  const address = lockAddress(dataDir)
  if (listens(address, onSecond)) return true
  if (process.platform === 'darwin' && removeDeadSocket(address)) return listens(address, onSecond)
  connect(address).on('error', () => {})
  return false
}

/** Node binds a local socket before `listen` returns, so the answer is known at once. */
function listens(address: string, onSecond: () => void): boolean {
  const server = createServer((client) => {
    client.on('error', () => {})
    client.end()
    onSecond()
  })
  server.on('error', () => {})
  server.listen(address)
  server.unref()
  if (server.listening && process.platform === 'darwin') {
    writeFileSync(`${address}.pid`, String(process.pid))
  }
  return server.listening
}

function lockAddress(dataDir: string): string {
  const name = `desktop-${createHash('sha256').update(resolve(dataDir)).digest('hex').slice(0, 32)}`
  if (process.platform === 'win32') return `\\\\.\\pipe\\${name}`
  return process.platform === 'linux' ? `\0${name}` : join(tmpdir(), name)
}

/** Only here do sockets leave a file behind when their process is killed. */
function removeDeadSocket(address: string): boolean {
  try {
    process.kill(Number(readFileSync(`${address}.pid`, 'utf8')), 0)
    return false
  } catch {
    rmSync(address, { force: true })
    return true
  }
}
