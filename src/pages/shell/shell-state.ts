import {
  inject,
  type InjectionKey,
  onScopeDispose,
  provide,
  reactive,
  ref,
  shallowRef,
  watch,
} from 'vue'
import { bridgeErrorMessage } from '@/web/model/client/bridge-error'
import type { ShellBridge } from '@/web/model/client/desktop-bridges'
import { ShellFrame } from '@/web/model/client/desktop-state'
import { useViewPlaces } from './view-places'

export type DialogName = 'palette' | 'batch' | 'conversations' | 'profiles' | 'rename'

const MESSAGE_MS = 6000

const emptyBatch = () => ({ links: '', resume: '' })

/** What the frame draws and how it asks for changes. Every change is answered with the state after it. */
function createShell(bridge: ShellBridge) {
  const state = shallowRef<ShellFrame | null>(null)
  const dialog = ref<DialogName | null>(null)
  const message = ref('')
  /** Outlives its dialog, and ends with the login. */
  const batch = reactive(emptyBatch())

  function show(given: unknown): void {
    const next = ShellFrame.safeParse(given).data
    if (!next || next.revision < (state.value?.revision ?? 0)) return
    state.value = next
  }

  let hiding: ReturnType<typeof setTimeout> | undefined
  function tell(text: string): void {
    message.value = text
    clearTimeout(hiding)
    hiding = setTimeout(() => (message.value = ''), MESSAGE_MS)
  }

  /** False after a failure, which the user is told. */
  async function act(change: (client: ShellBridge) => Promise<unknown>): Promise<boolean> {
    try {
      show(await change(bridge))
      return true
    } catch (error) {
      tell(bridgeErrorMessage(error))
      return false
    }
  }

  const ends = [
    bridge.onState(show),
    bridge.onCommand((command) => (dialog.value = command)),
    () => clearTimeout(hiding),
  ]
  onScopeDispose(() => ends.forEach((end) => end()))

  // The client's native views lie above the page, and would hide its dialogs. Said at once, too: a
  // page whose process has ended comes back without the dialog that it had open.
  watch(dialog, (name) => void bridge.overlay(name !== null).catch(() => {}), { immediate: true })
  watch(
    () => state.value?.metadata && (state.value.metadata.account?.uid ?? null),
    (_, before) => {
      // Whoever is signed in is known some moments after the start.
      if (before === undefined || before === null) return
      dialog.value = null
      Object.assign(batch, emptyBatch())
    },
  )
  const places = useViewPlaces(bridge, state)
  void act((client) => client.state())

  return { state, dialog, message, batch, places, act, tell, bridge }
}
export type Shell = ReturnType<typeof createShell>

const key: InjectionKey<Shell> = Symbol('shell')

export function provideShell(bridge: ShellBridge): Shell {
  const shell = createShell(bridge)
  provide(key, shell)
  return shell
}

export function useShell(): Shell {
  const shell = inject(key)
  if (!shell) throw new Error('A part of the frame stands outside it')
  return shell
}
