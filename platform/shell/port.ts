import type { Events, Preventable } from '@/platform/chromium/events'
import type { Attendance, Attendant, PageDebugger } from '@/platform/chromium/page-access'

export type { Events, Preventable, Remove } from '@/platform/chromium/events'
export type * from '@/platform/chromium/page-access'

/**
 * The window system as the desktop client sees it. Properties are copies that the host keeps up to
 * date, so they can be read at once; whatever a page or a person has to answer is a promise.
 */
export interface Shell {
  readonly app: App
  readonly dialogs: Dialogs
  readonly menu: ApplicationMenu
  readonly notifications: Notifications
  readonly shortcuts: GlobalShortcuts
  /** Null when this client did not come with a package that it could replace by a newer one. */
  readonly installer: PackageInstaller | null
  createWindow(options: WindowOptions): AppWindow
  createView(options: ViewOptions): View
  /** The storage of this name, kept across restarts; always the same object for one name. */
  partition(name: string): Partition
  /** Answers the calls that pages make through the bridge of this name. One answerer per bridge. */
  answerCalls(bridge: string, answer: CallAnswerer): void
  /** The client's icon in the system's notification area; settles when it is known whether it shows. */
  createTray(options: TrayOptions): Promise<Tray>
  /** Opens a web or mail address in the user's own browser or mail program. */
  openExternal(url: string): Promise<void>
}

export interface Rectangle {
  x: number
  y: number
  width: number
  height: number
}

export interface Size {
  width: number
  height: number
}

// ---- application

export interface AppEvents {
  /** Another start of the client was turned away because this one runs. */
  secondInstance: []
  /** The user asked for the client through the system (dock icon). */
  activate: []
  allWindowsClosed: []
  quitRequested: [request: Preventable]
}

export interface App extends Events<AppEvents> {
  name: string
  readonly version: string
  /** Runs from an installed package rather than from the development workspace. */
  readonly packaged: boolean
  /** Runs a script when it is given one, so child processes can be started with it. */
  readonly executablePath: string
  readonly resourcesDir: string
  /** The user's folder for the data of all applications. */
  readonly userDataRoot: string
  readonly engineVersion: string
  readonly scriptEngineVersion: string
  /** What pages present to sites; to be set before the first window. */
  defaultUserAgent: string
  /** Where cookies, storage and caches live; to be set before the lock is requested. */
  setBrowserDataDir(path: string): void
  /** False when another client already works on the same browser data. */
  requestSingleInstanceLock(): boolean
  /** Pages of this scheme are secure, have an origin and may fetch and stream; before `whenReady`. */
  registerPrivilegedScheme(name: string): void
  /** Settles when windows can be made; never before the client's program has loaded. */
  whenReady(): Promise<void>
  quit(): void
  /** Ends at once, asking nobody. */
  exit(status: number): void
  /** Starts the client again after it has ended. */
  relaunch(): void
  /** The count on the dock icon; 0 removes it. */
  setBadge(count: number): void
}

// ---- windows and views

export interface WindowOptions {
  title: string
  width: number
  height: number
  minWidth?: number
  minHeight?: number
  background?: string
  /** Default true. */
  show?: boolean
  bridge?: Bridge
}

export interface WindowEvents {
  resize: []
  focus: []
  /** The user closes the window; without `prevent` it is destroyed. */
  close: [request: Preventable]
  closed: []
}

export interface AppWindow extends Events<WindowEvents> {
  /** The window's own page, which lies below all views. */
  readonly page: Page
  readonly bounds: Rectangle
  readonly contentSize: Size
  readonly visible: boolean
  readonly minimised: boolean
  readonly destroyed: boolean
  title: string
  /** Shows a page of the client's own; its address stays the file's `file:` address. */
  loadFile(path: string): Promise<void>
  setSize(width: number, height: number): void
  setMinimumSize(width: number, height: number): void
  setResizable(resizable: boolean): void
  show(): void
  hide(): void
  focus(): void
  restore(): void
  close(): void
  /** Closes without the `close` event. */
  destroy(): void
  /** Puts the view on top of the others; a view of another window moves over without reloading. */
  addView(view: View): void
  removeView(view: View): void
}

export interface ViewOptions {
  partition: string
  bridge?: Bridge
  /** The view shows this window of another page in the same partition. Its first `load` lets it go on. */
  window?: OpenedWindow
}

/** A window that a page has opened, with all that ties the two. */
export interface OpenedWindow {
  readonly isTaken: boolean
}

/** A web page inside a window. Hidden views keep running and painting at full speed. */
export interface View {
  readonly page: Page
  /** In the window's content area. */
  bounds: Rectangle
  visible: boolean
}

// ---- pages

export interface LoadFailure {
  /** -3 when the load was given up for another one or refused. */
  code: number
  description: string
  mainFrame: boolean
}

/** What `load` and `loadFile` reject with. */
export class LoadError extends Error {
  override name = 'LoadError'
  constructor(
    readonly code: number,
    readonly description: string,
    readonly url: string,
  ) {
    super(`${description} (${code}) loading '${url}'`)
  }

  /** The client's program and the host are bundled apart, each with this class of its own. */
  static override [Symbol.hasInstance](value: unknown): boolean {
    return value instanceof Error && value.name === 'LoadError'
  }
}

export type BeforeLeave = (sendsAgain: boolean) => boolean | Promise<boolean>

/** `from` is the document or the address that leads on to the other; empty for a window that has none yet. */
export type MayLead = (from: string, to: string) => boolean | Promise<boolean>

export interface PageEvents {
  /** The main frame is about to leave for another address, by its own doing. */
  willNavigate: [navigation: Preventable & { url: string; hasPostBody?: boolean }]
  /** The server of a main-frame address sends the page on. */
  willRedirect: [navigation: Preventable & { url: string }]
  navigationStarted: [navigation: { mainFrame: boolean; sameDocument: boolean; isReload?: boolean }]
  /** The main frame is at a new address. */
  navigated: [navigation: { url: string; sameDocument: boolean }]
  domReady: []
  loadFinished: []
  loadingStarted: []
  loadingStopped: []
  loadFailed: [failure: LoadFailure]
  titleChanged: [title: string]
  /** What the user wants of the browser around the page, by its usual keys. */
  browserKey: [wanted: 'address' | 'close']
  rendererGone: []
  /** A file that the user takes from the page, at its beginning and its end. */
  download: [download: Download]
  /** The page has closed its window, or its opener has. */
  closing: []
  /** The page that has opened this one in a window wants it to be seen again. */
  called: []
  destroyed: []
}

export interface NewWindowRequest {
  url: string
  /** The page sends a form along, which no other page can repeat. */
  hasPostBody: boolean
  /** For a view that is made before the handler returns; without one the window is gone. */
  window?: OpenedWindow
}

export interface Page extends Events<PageEvents> {
  readonly url: string
  readonly title: string
  readonly userAgent: string
  readonly loadingMainFrame: boolean
  readonly destroyed: boolean
  readonly canGoBack: boolean
  readonly canGoForward: boolean
  readonly debugger: PageDebugger
  /** Nothing runs in a page that sleeps. Showing or using it wakes it. */
  asleep: boolean
  /** This page's own zoom, whatever its site; 1 again after each new document. */
  readonly zoomFactor: number
  /** Settles when the page has loaded; rejects with a `LoadError`. */
  load(url: string): Promise<void>
  reload(): void
  /** Gives up what is still on its way. */
  stop(): void
  back(): void
  forward(): void
  /** Gives it the keyboard of its window, where it is seen. */
  focus(): void
  /** Ends the page without asking it. */
  close(): void
  /** Runs in the page's own world and awaits the script's value, which must be plain data. */
  run(script: string): Promise<unknown>
  /** Runs where the page's scripts cannot look; scripts of one world number share their globals. */
  runIsolated(world: number, scripts: string[]): Promise<unknown>
  /** Sends a value to the listeners that the page registered on its bridge under this name. */
  push(listenerName: string, value?: unknown): void
  /** Pages never open windows; the handler may do something else with the address. */
  onNewWindow(handler: (request: NewWindowRequest) => void): void
  attend(attendant: Attendant): Attendance
  /**
   * Asked when the page wants to confirm before it is left, and when loading it anew `sendsAgain` the form
   * that it came of; true goes on, as does a page without a handler.
   */
  onBeforeLeave(handler: BeforeLeave): void
  /** Asked before a document is fetched, in any frame, that the client has not asked for itself. */
  onLead(handler: MayLead): void
  setZoomFactor(factor: number): Promise<void>
  /** A picture of the view as it is now, also when it is hidden or covered. */
  capture(): Promise<Picture>
}

/** A picture in device pixels; `crop` and `resize` give new ones. */
export interface Picture {
  readonly size: Size
  readonly empty: boolean
  crop(area: Rectangle): Picture
  /** With one side given the other keeps the proportions. */
  resize(size: Partial<Size>): Picture
  toPng(): Promise<Uint8Array>
  /** Quality from 0 to 100. */
  toJpeg(quality: number): Promise<Uint8Array>
}

// ---- bridges

/**
 * An object that a page finds under `name` before its first script runs: `values` as they are, one
 * function per call that returns a promise, and one function per listener that takes a callback and
 * returns its remover. Only the main frame at `origin` gets it.
 */
export interface Bridge {
  name: string
  /** Such as "vandu://workbench"; a window's own page needs none. */
  origin?: string
  calls: readonly string[]
  listeners: readonly string[]
  values?: Record<string, string | number | boolean>
}

export interface BridgeCall {
  method: string
  args: unknown[]
  page: Page
  mainFrame: boolean
  frameUrl: string
}

/**
 * A thrown error reaches the page as "Error invoking remote method '<bridge>.<method>': Error: "
 * followed by its message.
 */
export type CallAnswerer = (call: BridgeCall) => unknown

// ---- storage

export interface SchemeRequest {
  url: string
  method: string
  headers: Headers
  /** Origin of the page that asks; null when the request is a navigation or the client's own. */
  initiator: string | null
  /** Aborted when the page gives the request up. */
  signal: AbortSignal
  body(): Promise<Uint8Array<ArrayBuffer>>
}

export type SchemeHandler = (request: SchemeRequest) => Promise<Response>

export interface DownloadItem {
  /** The one that offers the file. */
  page: Page
  url: string
  /** A plain name, whatever the site calls the file. */
  fileName: string
  /** In bytes; 0 where nobody says. */
  size: number
}

export interface Download {
  id: string
  path: string
  state: 'running' | 'saved' | 'failed'
  cancel(): void
}

export interface Partition {
  readonly name: string
  readonly cookies: Cookies
  /** Serves a registered scheme to the pages of this partition; answers stream as they come. */
  handleScheme(scheme: string, handler: SchemeHandler): void
  /** Without a decision every permission is refused. Names such as "clipboard-sanitized-write". */
  decidePermissions(allow: (permission: string) => boolean): void
  /**
   * Answers where to save, or null to give the download up; the default gives it up. Nothing of a site's
   * file is written before.
   */
  onDownload(choose: (item: DownloadItem) => Promise<string | null>): void
  /** Deletes all that sites have kept there, logins among it. */
  clear(): Promise<void>
}

export type SameSite = 'unspecified' | 'no_restriction' | 'lax' | 'strict'

export interface Cookie {
  name: string
  value: string
  /** With a leading dot unless the cookie is host-only. */
  domain: string
  hostOnly: boolean
  path: string
  secure: boolean
  httpOnly: boolean
  sameSite: SameSite
  /** Seconds since 1970; absent for a cookie that ends with the session. */
  expirationDate?: number
}

export interface NewCookie {
  url: string
  name: string
  value: string
  /** Leave out for a host-only cookie. */
  domain?: string
  path?: string
  secure?: boolean
  httpOnly?: boolean
  sameSite?: SameSite
  expirationDate?: number
}

export interface CookieFilter {
  url?: string
  domain?: string
  name?: string
}

export interface CookieEvents {
  changed: [cookie: Cookie, removed: boolean]
}

export interface Cookies extends Events<CookieEvents> {
  list(filter?: CookieFilter): Promise<Cookie[]>
  set(cookie: NewCookie): Promise<void>
  remove(url: string, name: string): Promise<void>
  /** Settles when every change is reported and on its way to the disk. */
  flush(): Promise<void>
}

// ---- dialogs and native features

export interface Question {
  /** Something has gone wrong, or would: it is marked as a warning. */
  isWarning?: boolean
  /** Names the occasion, above the message. */
  title?: string
  message: string
  detail?: string
  buttons: readonly string[]
  /**
   * Index of the button that has the focus; default 0. Null where nobody has asked for the dialog: no
   * key that was meant for a text answers it.
   */
  defaultButton?: number | null
  /** The answer when the dialog is dismissed; default 0. */
  cancelButton?: number
}

export interface FileQuestion {
  title: string
  fileName: string
  /** Names the occasion, above the title. */
  occasion?: string
  /** The question lies over this page alone, and only where its user sees it. */
  page?: Page
}

export interface Dialogs {
  /** Answers with the index of the chosen button. */
  ask(window: AppWindow, question: Question): Promise<number>
  /** Answers with a path, or null when the user gives up. */
  saveFile(window: AppWindow, options: FileQuestion): Promise<string | null>
  /** Settles when the user has read it; works before the first window. */
  errorBox(title: string, text: string): Promise<void>
}

export type MenuRole =
  | 'about'
  | 'hide'
  | 'hideOthers'
  | 'quit'
  | 'undo'
  | 'redo'
  | 'cut'
  | 'copy'
  | 'paste'
  | 'selectAll'
  | 'minimise'
  | 'zoom'
  | 'fullScreen'
  | 'close'

export type MenuItem =
  | { separator: true }
  | {
      separator?: false
      id?: string
      label?: string
      /** The system's standard action, with its label unless one is given. */
      role?: MenuRole
      /** Such as "CommandOrControl+Shift+N". */
      shortcut?: string
      enabled?: boolean
      visible?: boolean
      click?: () => void
      items?: readonly MenuItem[]
    }

export interface MenuItemState {
  label: string
  enabled: boolean
  visible: boolean
}

export interface ApplicationMenu {
  set(template: readonly MenuItem[]): void
  /** The live state of the item with this id: assigning changes the shown menu. */
  item(id: string): MenuItemState | null
}

export interface TrayOptions {
  /** Path of a PNG. */
  icon: string
  click: () => void
}

export interface Tray {
  tooltip: string
  /** A short text beside the icon, where the system has room for it. */
  title: string
  menu: readonly MenuItem[]
  /** Whether a panel shows the icon now. Panels come and go while the client runs. */
  readonly shown: boolean
  remove(): void
}

export interface Notice {
  title: string
  body: string
  silent?: boolean
  click?: () => void
}

export interface Notifications {
  readonly supported: boolean
  show(notice: Notice): void
}

export interface GlobalShortcut {
  /** Such as "CommandOrControl+Shift+J". */
  keys: string
  /** What it does, for the system's own settings. */
  label: string
  action: () => void
}

export interface GlobalShortcuts {
  /** False when the system does not give the combination away. It may ask the user first. */
  register(shortcut: GlobalShortcut): Promise<boolean>
  unregisterAll(): void
}

/** Replaces the installed client with the system's rights, for which the system asks the user. */
export interface PackageInstaller {
  /**
   * Takes a folder with a signed release, which the installed client's own program checks. False
   * when the user refuses.
   */
  install(release: string): Promise<boolean>
  /** The same once this client has ended. */
  installAfterEnd(release: string): void
}
