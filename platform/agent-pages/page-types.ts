import type { Attendance, Attendant, PageDebugger } from '@/platform/chromium/page-access'

/** As much of a browser page as an agent and its guard need of a host. */
export interface GuardedPage {
  readonly url: string
  readonly title: string
  readonly userAgent: string
  readonly destroyed: boolean
  readonly debugger: PageDebugger
  /** What a form's own button does decides who presses it; elsewhere all of them are the user's. */
  readonly judgesForms?: boolean
  attend(attendant: Attendant): Attendance
}

/** A page among those of one task. */
export interface AgentTab {
  readonly id: string
  readonly taskId: string
  /** Where it was sent, while the page has no address yet. */
  readonly url: string
  readonly view: { readonly page: GuardedPage }
  /** Settles once the page has its size. */
  readonly viewport: { ready(): Promise<unknown> }
  cdpTargetId?: string
}
