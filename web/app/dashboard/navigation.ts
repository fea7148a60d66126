import { BriefcaseBusiness, ChartNoAxesGantt, FileUser, NotebookText, Send } from '@lucide/vue'
import type { Component } from 'vue'
import type { Router } from 'vue-router'

export interface NavigationEntry {
  title: string
  /** The route's name. */
  route: string
  path: string
  icon: Component
}

const groups: { title: string; entries: NavigationEntry[] }[] = [
  {
    title: '求职',
    entries: [
      { title: '岗位大厅', route: 'jobs', path: '/dashboard/jobs', icon: BriefcaseBusiness },
      { title: 'AI自动网申', route: 'apply', path: '/dashboard/apply', icon: Send },
      { title: '求职进度', route: 'job-status', path: '/dashboard/status', icon: ChartNoAxesGantt },
    ],
  },
  {
    title: '面试准备',
    entries: [
      {
        title: '面经报告',
        route: 'mianjing-reports',
        path: '/dashboard/mianjing/reports',
        icon: NotebookText,
      },
    ],
  },
  {
    title: '我的信息',
    entries: [{ title: '档案中心', route: 'profile', path: '/dashboard/profile', icon: FileUser }],
  },
]

/** The groups with the entries whose pages exist. */
export const listNavigation = (router: Router) =>
  groups
    .map(({ title, entries }) => ({
      title,
      entries: entries.filter(({ route }) => router.hasRoute(route)),
    }))
    .filter(({ entries }) => entries.length > 0)

export function linkOf({ route, path }: NavigationEntry, isGuest: boolean, currentPath: string) {
  if (route === 'apply') return { path, query: { source: 'sidebar' } }
  if (route !== 'profile' || !isGuest) return { path }
  return { path, query: { from: 'seo', intent: '设置求职档案', next: currentPath } }
}
