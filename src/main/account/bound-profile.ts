import { z } from 'zod'
import { type ClientState, type DesktopTask, ownsTask } from '@/src/main/tasks'
import { JsonObject } from '@/web/model/field-types'
import { profileText } from './profile-choice'
import type { Server } from './server'

const BoundProfile = z.object({ form: JsonObject.optional() }).nullable()

interface Parts {
  state: ClientState
  server: Pick<Server, 'request'>
}

/** Brings an application what its user, or somebody who helps them, has corrected in the profile. */
export async function refreshProfile({ state, server }: Parts, task: DesktopTask): Promise<void> {
  if (task.profileId === null) return
  const route = `/desktop-agent/profiles/${task.profileId}?taskId=${encodeURIComponent(task.id)}`
  const known = BoundProfile.parse(await server.request(route, { method: 'GET' }))
  if (!ownsTask(state, task) || !known?.form) return
  const profile = profileText(known.form)
  task.profile = profile
  task.pending = task.pending.map((input) => ({ ...input, profile }))
}
