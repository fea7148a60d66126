import { z } from 'zod'
import { type Account, readList } from '@/src/main/account'
import { TrackedPosition } from '@/web/model/position'

/** A position of the user's progress board, as far as applications look at it. */
export const KnownPosition = TrackedPosition.pick({
  url: true,
  title: true,
  companyName: true,
  status: true,
}).extend({ id: z.number().int() })
export type KnownPosition = z.infer<typeof KnownPosition>

/** Null without a login, or when the server sends no list. */
export async function readPositions({
  workspaceRead,
}: Pick<Account, 'workspaceRead'>): Promise<KnownPosition[] | null> {
  const answer = await workspaceRead('positions')
  if (answer.unauthenticated) return null
  return readList(KnownPosition, answer.result)
}
