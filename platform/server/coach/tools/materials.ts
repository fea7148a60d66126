import { z } from 'zod'
import { materialCalls } from '@/web/model/calls/materials'
import { changing, tool } from './tool'

const PIECE = 16_000
const Id = z.coerce.number().int().min(1)
const Reading = z.object({
  materialId: Id,
  view: z.enum(['text', 'structured', 'image']).default('text'),
  offset: z.coerce.number().int().min(0).default(0),
})

export const materialTools = {
  list_materials: tool(z.unknown(), ({ store, uid }) =>
    store.materials.of(uid).map(({ id, name, type, description, parseStatus, profileIds }) => {
      return { id, name, type, description, parseStatus, profileIds }
    }),
  ),
  read_material: tool(Reading, async ({ store, uid, materials }, { materialId, view, offset }) => {
    const material = store.materials.own(uid, materialId)
    const { name, parsedData } = material
    if (view === 'structured' && parsedData) return { name, structured: parsedData }
    const text = await materials.textOf(material)
    if (!text.trim()) return { name, text: '', note: '这个文件里没有可以读取的文字，可能是图片' }
    const end = offset + PIECE
    return { name, text: text.slice(offset, end), ...(end < text.length && { nextOffset: end }) }
  }),
  link_material: changing(
    z.object({ materialId: Id, profileId: Id }),
    ({ store, uid }, { materialId, profileId }) => {
      const { name, profileIds } = store.materials.own(uid, materialId)
      const after = store.profiles.own(uid, profileId).name
      if (profileIds.includes(profileId)) return null
      const differences = [{ label: '关联档案', before: '', after }]
      return { question: '要把这份材料关联到档案吗？', label: '关联材料', of: name, differences }
    },
    async ({ calls, store, uid }, { materialId: id, profileId }) => {
      const { profileIds: known } = store.materials.own(uid, id)
      const profileIds = [...new Set([...known, profileId])]
      await calls(materialCalls).link({ id, body: { profileIds } })
      return { materialId: id, profileIds }
    },
  ),
}
