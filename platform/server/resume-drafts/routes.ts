import { resource } from '@/platform/server/http/resource'
import { resumeDraftCalls } from '@/web/model/calls/resume-drafts'
import { draftResume } from './draft-resume'

export const resumeDraftRoutes = resource(resumeDraftCalls, ({ store: { profiles } }) => ({
  draft: ({ uid, id }) => ({ data: draftResume(profiles.own(uid, id)) }),
}))
