import { z } from 'zod'
import type { Kept } from '@/platform/server/store'
import { kind } from '@/platform/server/store/records'
import { Material } from '@/web/model/profiles/material'

const StoredMaterial = Material.omit({ uid: true, path: true }).extend({
  profileIds: z.array(z.number()).default([]),
  /** What each profile files it under, by the profile's id. */
  categories: z.record(z.string(), z.string()).default({}),
  /** Makes the address of the file, which whoever has it may read. */
  secret: z.string(),
  /** Its name in the store. */
  file: z.string(),
})
export type StoredMaterial = Kept<typeof StoredMaterial>

export const materialKinds = { materials: kind(StoredMaterial, '材料不存在或已删除', 'secret') }
