import { playerFiles } from 'virtual:replay-player'
import { settings } from '@/web/core/settings'
import type { RecordedEvent } from '@/web/model/browsers/recording'

/** What the pages use of the player. */
export interface ReplayPlayer {
  addEvent: (event: RecordedEvent) => void
  addEventListener: (name: string, hear: (news: unknown) => void) => void
  getMetaData: () => { totalTime: number }
  getReplayer: () => { destroy: () => void }
  /** Without `play` it goes on as it did. */
  goto: (offset: number, play?: boolean) => void
  pause: () => void
  triggerResize: () => void
  $set: (props: Partial<PlayerProps>) => void
  $destroy: () => void
}
interface PlayerProps {
  events: RecordedEvent[]
  insertStyleRules: string[]
  width: number
  height: number
  autoPlay: boolean
  skipInactive: boolean
  showController: boolean
  useVirtualDom: boolean
  triggerFocus: boolean
}
type PlayerClass = new (options: { target: HTMLElement; props: PlayerProps }) => ReplayPlayer

declare global {
  interface Window {
    rrwebPlayer?: PlayerClass
  }
}

const SCRIPT_ID = 'replay-player-script'
const STYLE_ID = 'replay-player-style'

const addressOf = ({ path }: { path: string }) => `${settings.replayPlayerBase}/${path}`

let wearers = 0

/** The player's rules reach the whole page, so they hold only while a viewer is on it. */
export function wearPlayerStyle(): () => void {
  const present = document.querySelector<HTMLLinkElement>(`#${STYLE_ID}`)
  const style = present ?? document.createElement('link')
  if (!present) {
    const { integrity } = playerFiles.style
    Object.assign(style, { id: STYLE_ID, rel: 'stylesheet', integrity, crossOrigin: 'anonymous' })
    style.href = addressOf(playerFiles.style)
    document.head.append(style)
  }
  wearers += 1
  style.disabled = false
  let isWorn = true
  return () => {
    if (!isWorn) return
    isWorn = false
    wearers -= 1
    if (wearers === 0) style.disabled = true
  }
}

function addScript(): Promise<void> {
  return new Promise((resolve) => {
    const script = document.createElement('script')
    const { integrity } = playerFiles.script
    Object.assign(script, { id: SCRIPT_ID, async: true, integrity, crossOrigin: 'anonymous' })
    script.referrerPolicy = 'no-referrer'
    script.addEventListener('load', () => resolve())
    script.addEventListener('error', () => {
      // One that has failed never loads again.
      script.remove()
      resolve()
    })
    script.src = addressOf(playerFiles.script)
    document.head.append(script)
  })
}

let flight: Promise<void> | null = null

/** Null when the file cannot be had, or is not the one that was built with. */
export async function loadPlayer(): Promise<PlayerClass | null> {
  if (!window.rrwebPlayer) {
    flight ??= addScript()
    await flight
    flight = null
  }
  return window.rrwebPlayer ?? null
}
