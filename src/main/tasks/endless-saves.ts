import { DesktopPreferences } from '@/web/model/client/desktop-preferences'
import { createClientState } from './client-state'
import { newTask } from './new-task'
import { createTaskFile } from './task-file'

// A client that changes every task and saves without a pause, until it is killed.
const state = createClientState({ workbenchOrigin: '', preferences: DesktopPreferences.parse({}) })
const file = createTaskFile({
  path: process.argv[2]!,
  state,
  demoUrl: () => '',
  onSetAside: () => process.exit(1),
  log: () => process.exit(1),
})
await file.load()
file.startSaving()
const line = { role: 'assistant', text: '填写中'.repeat(30), time: '' } as const
const messages = Array.from({ length: 150 }, (_, at) => ({ ...line, id: String(at) }))
for (let at = 0; at < 50; at += 1) newTask(state, { messages })

function change(round: number): void {
  for (const task of state.tasks.values()) task.title = String(round)
  file.persist(round % 3 === 0)
  setTimeout(() => change(round + 1), round % 3 === 0 ? 0 : 125)
}
change(0)
process.stdout.write('saving')
