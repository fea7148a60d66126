import { createHash } from 'node:crypto'
import { readFileSync, rmSync, writeFileSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'

/**
 * One client per data folder. The lock is a local socket, so it ends with its process, and a second
 * client tells the first of itself through it. Whoever closes it earlier lets the next client in.
 */
export function takeLock(dataDir: string, onSecond: () => void): Server | null {
  const address = lockAddress(dataDir)
  const lock = listen(address, onSecond)
  if (lock) return lock
  if (process.platform === 'darwin' && removeDeadSocket(address)) return listen(address, onSecond)
  connect(address).on('error', () => {})
  return null
}

/** Node binds a local socket before `listen` returns, so the answer is known at once. */
function listen(address: string, onSecond: () => void): Server | null {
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
  return server.listening ? server : null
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
