import { apiOf } from '@/web/core/api/calls'
import { resumeDraftCalls } from '@/web/model/calls/resume-drafts'

export const resumeDraftApi = apiOf(resumeDraftCalls)
