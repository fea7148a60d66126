import { z } from 'zod'
import { evaluate, pageCall, type Params, type Session } from '@/platform/chromium/protocol'
import type { Rectangle, Size } from '@/platform/shell/port'
import parts from './in-page/host/parts.js?in-page'

type Part = (typeof import('./in-page/host/parts.js').default)[number]
type NamesIn<Offered> = Offered extends unknown ? keyof Offered : never

const START = `globalThis.shellHost = {};
for (const part of ${parts}) Object.assign(shellHost, part(shellHost));
shellHost.reportSize();
'HTMLControlledFrameElement' in globalThis`

export interface FramePlace extends Rectangle {
  id: string
  /** Below 0 the window's own page covers the frame. */
  layer: number
}

export interface DrawnQuestion {
  id: string
  isWarning?: boolean
  title?: string
  message: string
  detail?: string
  buttons: readonly string[]
  defaultButton?: number | null
  cancelButton?: number
  /** Shows a text field with this in it. */
  text?: string
  /** Shows a list of folders; opening one is an answer, too. */
  folders?: string[]
}

export interface DrawnAnswer {
  button?: number
  folder?: string
  text?: string
  /** Its page was out of sight, so nobody was asked. */
  isUnseen?: boolean
}

export type DrawnMenuEntry =
  | { separator: true }
  | { key: string; label: string; shortcut: string; enabled: boolean }

export interface DrawnMenu {
  label: string
  items: DrawnMenuEntry[]
}

/** What a site says of a file that one of its pages offers. */
export interface OfferedFile {
  url: string
  disposition: string
  /** In bytes; 0 where nobody says. */
  size: number
}

/** Where in a page of the client's own its user has asked for a menu, and what there is to edit. */
export const EditMenu = z.object({
  x: z.number(),
  y: z.number(),
  isField: z.boolean(),
  hasSelection: z.boolean(),
})
export type EditMenu = z.infer<typeof EditMenu>
type EditRole = 'undo' | 'cut' | 'copy' | 'paste' | 'selectAll'

export type HostEvent =
  | { kind: 'newWindow'; id: string; url: string; name: string; offer: number }
  | { kind: 'closed'; id: string }
  | {
      kind: 'loadFailed'
      id: string
      code: number
      reason: string
      url: string
      mainFrame: boolean
    }
  | { kind: 'permission'; id: string; request: number; permission: string; file?: OfferedFile }
  | ({ kind: 'resize' } & Size)
  | { kind: 'focus' }
  | { kind: 'minimise'; isMinimised: boolean }
  | { kind: 'menu'; key: string }
  | { kind: 'edit'; role: EditRole }
  | { kind: 'notification'; id: number }
  | { kind: 'mirrored'; id: string; method: string; params: Params }

/** A PNG as Base64, and where it belongs. */
export interface PicturePiece {
  x: number
  y: number
  width: number
  data: string
}

interface HostCalls {
  addFrame(frame: { id: string; partition: string; mark: string }): void
  adoptWindow(frame: { id: string; partition: string; offer: number }): void
  admitFrame(id: string): void
  discardWindow(offer: number): void
  removeFrame(id: string): void
  clearData(id: string): void
  reload(id: string): void
  stop(id: string): void
  print(id: string): void
  arrange(places: FramePlace[]): void
  addMirror(id: string): void
  paint(id: string, data: string): void
  putAside(id: string, isAside: boolean): void
  lift(id: string, isLifted: boolean): void
  isUnseen(id: string): boolean
  visiblePart(id: string): Size | null
  setZoom(id: string, factor: number): void
  borrowKeyboard(id: string, needsFocus: boolean): void
  returnKeyboard(id: string): void
  keepKeyboard(id: string): void
  focusedFrame(): string | null
  ask(question: DrawnQuestion): DrawnAnswer
  askOver(id: string, question: DrawnQuestion): DrawnAnswer
  settle(question: string | number, answer?: boolean): void
  setMenu(menus: DrawnMenu[]): void
  openMenuBar(): void
  openEditMenu(id: string, asked: EditMenu): void
  notify(notification: { id: number; title: string; body: string; silent: boolean }): void
  setTitle(title: string): void
  setBackground(colour: string): void
  join(pieces: PicturePiece[], size: Size): string
  convert(picture: {
    data: string
    area: Rectangle
    size: Size
    type: string
    quality: number
  }): string
}

/** Only the user may take longer. */
const HOST_PATIENCE = 30_000

/** The page that a window shows: it holds the frames and draws menus and dialogs. */
export class HostPage {
  constructor(
    readonly session: Session,
    readonly onEvent: (event: HostEvent) => void,
  ) {}

  /** False when this browser lacks the element that the frames are made of. */
  async start(): Promise<boolean> {
    this.session.on('Runtime.bindingCalled', ({ payload }) =>
      this.onEvent(JSON.parse(payload) as HostEvent),
    )
    const [, , , , isComplete] = await Promise.all([
      this.session.send('Inspector.enable'),
      this.session.send('Page.enable'),
      this.session.send('Runtime.enable'),
      this.session.send('Runtime.addBinding', { name: 'hostTell' }),
      // With a user's gesture the page may hold back its closing.
      evaluate(this.session, START, { userGesture: true }),
    ])
    return isComplete === true
  }

  async call<Name extends keyof HostCalls & NamesIn<ReturnType<Part>>>(
    name: Name,
    ...args: Parameters<HostCalls[Name]>
  ): Promise<ReturnType<HostCalls[Name]>> {
    const patience = name.startsWith('ask') ? Infinity : HOST_PATIENCE
    const value = await evaluate(this.session, pageCall(`shellHost.${name}`, ...args), {}, patience)
    return value as ReturnType<HostCalls[Name]>
  }
}
