import { fork } from 'node:child_process'
import { once } from 'node:events'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { build, type Plugin } from 'vite'
import type { AgentCommand } from '@/web/model/agents/agent-commands'
import {
  MessageFromWorker,
  type MessageToWorker,
  type RunMessage,
} from '@/web/model/agents/agent-messages'

/** The program as it runs in the client. It lies beside the packages that it needs. */
export async function buildWorker(...plugins: Plugin[]) {
  const folder = mkdtempSync(join(process.cwd(), 'node_modules', '.agent-worker-'))
  await build({
    configFile: false,
    logLevel: 'error',
    plugins,
    resolve: { alias: { '@': process.cwd() } },
    ssr: { noExternal: true, external: ['pdfjs-dist', '@napi-rs/canvas'] },
    build: {
      ssr: true,
      outDir: folder,
      rolldownOptions: {
        input: ['main.ts', 'material-reader.worker.ts'].map((name) =>
          join(import.meta.dirname, name),
        ),
      },
    },
  })
  writeFileSync(join(folder, 'package.json'), '{ "type": "module" }')
  return { path: join(folder, 'main.js'), remove: () => rmSync(folder, { recursive: true }) }
}

export type Heard<Type extends MessageFromWorker['type']> = Extract<
  MessageFromWorker,
  { type: Type }
>

/** `undefined` leaves the command without an answer. */
export type CarryOut = (command: AgentCommand) => unknown

/** Stands in for the main process at the other end of the channel. */
export async function startWorker(
  program: string,
  env: Record<string, string>,
  carryOut: CarryOut,
) {
  const child = fork(program, [], {
    env: { ...process.env, ...env },
    stdio: ['ignore', 'ignore', 'pipe', 'ipc'],
  })
  const heard: MessageFromWorker[] = []
  const listeners = new Set<() => void>()
  let printed = ''
  child.stderr?.on('data', (data: Buffer) => void (printed += data.toString()))

  const send = (message: MessageToWorker) => void child.send(message)

  async function answer({ id, command }: Heard<'browser-request'>) {
    try {
      const result = await carryOut(command)
      if (result !== undefined) send({ type: 'browser-result', id, result })
    } catch (error) {
      send({ type: 'browser-result', id, error: (error as Error).message })
    }
  }

  child.on('message', (message) => {
    const known = MessageFromWorker.parse(message)
    heard.push(known)
    if (known.type === 'browser-request') void answer(known)
    if (known.type === 'agent-telemetry') {
      send({ type: 'browser-result', id: known.id, result: null })
    }
    for (const listener of listeners) listener()
  })

  /** The first message of its type, heard already or to come, that fits. */
  const hear = <Type extends MessageFromWorker['type']>(
    type: Type,
    fits: (message: Heard<Type>) => boolean = () => true,
  ) =>
    new Promise<Heard<Type>>((resolve) => {
      const look = () => {
        const found = heard.find(
          (message): message is Heard<Type> =>
            message.type === type && fits(message as Heard<Type>),
        )
        if (!found) return
        listeners.delete(look)
        resolve(found)
      }
      listeners.add(look)
      look()
    })

  await hear('ready')
  return {
    child,
    heard,
    hear,
    send,
    all: <Type extends MessageFromWorker['type']>(type: Type) =>
      heard.filter((message): message is Heard<Type> => message.type === type),
    printed: () => printed,
    async end(signal?: NodeJS.Signals) {
      if (child.exitCode !== null || child.signalCode !== null) return
      const ended = once(child, 'exit')
      if (signal) child.kill(signal)
      else child.disconnect()
      await ended
    },
  }
}

export type WorkerProcess = Awaited<ReturnType<typeof startWorker>>

export function makeRun(
  known: Partial<RunMessage> & Pick<RunMessage, 'model'>,
): Extract<MessageToWorker, { type: 'run' }> {
  return {
    type: 'run',
    kind: 'conversation',
    taskId: 'task',
    epoch: 'first',
    ownerUid: 60001,
    text: '你好',
    title: '',
    url: '',
    profile: '',
    profileId: null,
    attachments: [],
    history: [],
    brief: false,
    userMessage: true,
    confirmation: null,
    newAttachments: [],
    attention: null,
    confirmationState: null,
    serviceCompleted: false,
    viewport: null,
    ...known,
  }
}
