import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { closeSync, mkdirSync, openSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { join, resolve } from 'node:path'

/** Ends with its process; whoever closes it earlier lets the next client in. */
export interface Lock {
  close(): void
}

/** One client per data folder. A second one tells the first of itself. */
export function takeLock(dataDir: string, onSecond: () => void): Lock | null {
  return process.platform === 'linux'
    ? lockFolder(dataDir, onSecond)
    : lockAddress(addressOf(dataDir), onSecond)
}

/** flock(1) answers so when somebody else has the lock. */
const HELD = 1

/**
 * Lock and socket lie in the data folder, where no other user of the computer can take their place.
 * The lock belongs to the opened file, so it stays when flock(1) has ended.
 */
function lockFolder(dataDir: string, onSecond: () => void): Lock | null {
  mkdirSync(dataDir, { recursive: true, mode: 0o700 })
  const folder = openSync(dataDir, 'r')
  // The folder's own path may be too long for a socket.
  const address = `/proc/self/fd/${folder}/client.socket`
  const file = openSync(join(dataDir, 'client.lock'), 'a', 0o600)
  const { status } = spawnSync('flock', ['-n', '3'], {
    stdio: ['ignore', 'ignore', 'ignore', file],
  })
  if (status === HELD) {
    closeSync(file)
    connect(address).on('error', () => {})
    return null
  }
  // A killed client leaves its own behind.
  rmSync(address, { force: true })
  const socket = listen(address, onSecond)
  return {
    close() {
      socket?.close()
      closeSync(folder)
      closeSync(file)
    },
  }
}

/** A local socket is lock and line in one. */
function lockAddress(address: string, onSecond: () => void): Lock | null {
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

function addressOf(dataDir: string): string {
  const name = `desktop-${createHash('sha256').update(resolve(dataDir)).digest('hex').slice(0, 32)}`
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), name)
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
