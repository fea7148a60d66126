import { isInWechat } from '@/web/core/device-kind'
import { createFileKeeper } from '@/web/core/kept-files'

// Nobody is signed in yet.
const files = createFileKeeper<File>(() => 0, 'chosen-resumes')
const nameOf = (jobId: number) => `job:${jobId}`
const takesWindow = () => isInWechat(navigator.userAgent)

/**
 * A résumé that was chosen on a job's public page outlasts the login there: WeChat's own takes the
 * whole window, and leads on to the application. Null lets go of it.
 */
export const keepChosenResume = async (jobId: number, file: File | null): Promise<void> =>
  takesWindow() ? files.keep(nameOf(jobId), file) : undefined

export const findChosenResume = async (jobId: number): Promise<File | null> =>
  takesWindow() ? files.find(nameOf(jobId)) : null
