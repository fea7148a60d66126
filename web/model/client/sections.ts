import type { SectionKey } from './desktop-preferences'

export interface Section {
  title: string
  /** In the workbench; in the desktop client the assistant has a page of its own. */
  route: string | null
  pages?: Readonly<Record<string, string>>
}

/** In the order of the menu. */
export const SECTIONS = Object.freeze({
  assistant: { title: '求职助手', route: null },
  jobs: { title: '岗位大厅', route: '/dashboard/jobs' },
  applications: { title: 'AI自动网申', route: '/dashboard/apply' },
  progress: { title: '求职进度', route: '/dashboard/status' },
  reports: { title: '面经报告', route: '/dashboard/mianjing/reports' },
  profiles: {
    title: '档案中心',
    route: '/dashboard/profile',
    pages: {
      resumes: '/dashboard/profile/resumes',
      attachments: '/dashboard/profile/attachments',
    },
  },
  settings: { title: '设置', route: '/dashboard/settings' },
} as const satisfies Readonly<Record<SectionKey, Section>>)

export type WorkbenchSection = Exclude<SectionKey, 'assistant'>
