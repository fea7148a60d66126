import { phonePattern } from '@/web/model/accounts/phone'
import type { HallJob } from '@/web/model/jobs/hall-job'
import { isWebsiteApplyJob } from '@/web/model/jobs/job-vocabulary'
import type { Material } from '@/web/model/profiles/material'
import type { EntryWork } from './use-entry-work'

/** What stands between the user and the application; `ready`: nothing. */
export type JobEntryState =
  | 'load_error'
  | 'closed'
  | 'email_only'
  | 'no_entry'
  | 'needs_resume'
  | 'parsing'
  | 'parse_failed'
  | 'ready'

interface EntryFacts {
  job: Pick<HallJob, 'status' | 'url' | 'applyTypes'> | null
  /** The profile can fill in forms without a file. */
  hasData: boolean
  resume: Pick<Material, 'parseStatus'> | null
}

export const hasWebsiteEntry = (job: Pick<HallJob, 'url' | 'applyTypes'>): boolean =>
  job.url !== '' && isWebsiteApplyJob(job)

export function classifyJobEntryState({ job, hasData, resume }: EntryFacts): JobEntryState {
  if (!job) return 'load_error'
  if (job.status !== 'open') return 'closed'
  if (!hasWebsiteEntry(job)) return job.applyTypes.includes('email') ? 'email_only' : 'no_entry'
  if (hasData) return 'ready'
  if (!resume) return 'needs_resume'
  if (resume.parseStatus === 'FAILED') return 'parse_failed'
  return resume.parseStatus === 'PARSING' ? 'parsing' : 'ready'
}

export const isContactValid = ({ name, phone }: { name: string; phone: string }): boolean =>
  name.trim() !== '' && phonePattern.test(phone.trim())

interface ButtonFacts {
  state: JobEntryState
  work: EntryWork | null
  /** The page only settles the profile of a newcomer. */
  settlesProfile: boolean
  confirms: boolean
  isQuick: boolean
  /** The application starts by itself once the résumé has been read. */
  isArmed: boolean
  hasUploaded: boolean
  canLaunch: boolean
}

/** What the main button says. */
export function mainButtonLabel(facts: ButtonFacts): string {
  const { state, work, confirms } = facts
  if (facts.settlesProfile && facts.canLaunch) return '保存档案，继续'
  if (work === 'launching') return '正在启动投递…'
  if (work === 'uploading') return '正在上传简历…'
  if (state === 'needs_resume') {
    if (!facts.isQuick) return '上传简历，继续投递'
    return confirms ? '保存档案，继续确认' : '保存档案并启动 AI 填写'
  }
  if (state === 'parsing') {
    return facts.isArmed ? '简历解析中，完成后自动启动…' : '解析完成后自动启动 AI 填写'
  }
  if (state === 'parse_failed') return '简历解析未成功，请重试或更换文件'
  if (confirms) return '确认并开始 AI 网申'
  return facts.hasUploaded ? '简历已就绪，启动 AI 填写' : '第 2 步 · 启动 AI 填写'
}
