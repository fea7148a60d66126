import type { ChatBridge, WorkbenchBridge } from '@/web/model/client/desktop-bridges'

interface ClientWindow {
  vanduDesktop?: Partial<WorkbenchBridge>
  vanduChat?: Partial<ChatBridge>
}
const view = () => window as ClientWindow

/** What the desktop client offers the workbench inside it, an older one less; none in a browser. */
export const findWorkbenchBridge = () => view().vanduDesktop

/** The client has a navigation of its own around a workbench from the web. */
export const isFramed = () => findWorkbenchBridge()?.isFramed === true

/** The same for the client's chat view. */
export const findChatBridge = () => view().vanduChat
