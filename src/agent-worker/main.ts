import { join } from 'node:path'
import { createAgentTelemetry } from './journal'
import { createMainLine } from './main-line'
import { readInThread } from './read-in-thread'
import { createWorker } from './worker'

const MODEL_SILENCE = 120_000
/** The main process ends this one by force after 6 seconds. */
const END_WITHIN = 4000

// The model library would print parts of requests.
globalThis.AI_SDK_LOG_WARNINGS = false

const {
  VANDU_DESKTOP_AGENT_HOME: home,
  VANDU_DESKTOP_AGENT_REVISION: revision = 'workspace',
  VANDU_DESKTOP_MODEL_SILENCE_MS: silence,
} = process.env

const line = createMainLine((message) => {
  // A channel that closes meanwhile is told by its own event.
  if (process.connected) process.send?.(message, undefined, undefined, () => {})
})

function openJournal(folder: string | undefined) {
  try {
    if (!folder) return null
    return createAgentTelemetry({ directory: join(folder, 'traces'), upload: line.uploadTrace })
  } catch {
    // The agent works without its journal.
    return null
  }
}

function start() {
  const worker = createWorker({
    line,
    telemetry: openJournal(home),
    revision,
    silence: Number(silence) || MODEL_SILENCE,
    readMaterial: readInThread(join(import.meta.dirname, 'material-reader.worker.js')),
  })
  process.on('message', (message) => void worker.receive(message))
  process.once('disconnect', () => {
    setTimeout(() => process.exit(), END_WITHIN).unref()
    void worker.close().finally(() => process.exit())
  })
  // Left over from a request that was given up; every turn handles its own failures.
  process.on('unhandledRejection', () => {})
  process.on('uncaughtException', () => {
    line.send({ type: 'fatal', message: '本地 Agent 发生内部错误，请重启 App' })
    process.exitCode = 1
    process.disconnect?.()
  })
  // The model is named by the first run.
  line.send({ type: 'ready', model: '' })
}

if (process.connected) start()
else {
  console.error('agent-worker 由桌面客户端启动，不能单独运行。')
  process.exitCode = 1
}
