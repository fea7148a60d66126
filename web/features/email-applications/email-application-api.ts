import { apiOf } from '@/web/core/api/calls'
import { emailApplicationCalls } from '@/web/model/calls/email-applications'

export const emailApplicationApi = apiOf(emailApplicationCalls)
