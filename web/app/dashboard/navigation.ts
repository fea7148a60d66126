import { BriefcaseBusiness, ChartNoAxesGantt, FileUser, NotebookText, Send } from '@lucide/vue'
import type { Component } from 'vue'
import { jobHallReturnPath } from '@/web/features/job-hall'
import { SECTIONS, type WorkbenchSection } from '@/web/model/client/sections'

export interface NavigationEntry {
  title: string
  /** The route's name. */
  route: string
  path: string
  icon: Component
}

function entry(section: WorkbenchSection, route: string, icon: Component): NavigationEntry {
  const { title, route: path } = SECTIONS[section]
  return { title, route, path, icon }
}

export const navigation: { title: string; entries: NavigationEntry[] }[] = [
  {
    title: '求职',
    entries: [
      entry('jobs', 'jobs', BriefcaseBusiness),
      entry('applications', 'apply', Send),
      entry('progress', 'job-status', ChartNoAxesGantt),
    ],
  },
  {
    title: '面试准备',
    entries: [entry('reports', 'mianjing-reports', NotebookText)],
  },
  {
    title: '我的信息',
    entries: [entry('profiles', 'profile', FileUser)],
  },
]

interface Visitor {
  isLoggedIn: boolean
  userInfo: { uid: number } | null
}

export function linkOf({ route, path }: NavigationEntry, user: Visitor, currentPath: string) {
  // The list as it was left, filters and all.
  if (route === 'jobs') return jobHallReturnPath(user.userInfo?.uid)
  if (route === 'apply') return { path, query: { source: 'sidebar' } }
  if (route !== 'profile' || user.isLoggedIn) return { path }
  return { path, query: { from: 'seo', intent: '设置求职档案', next: currentPath } }
}
