import { extname } from 'node:path'
import { z } from 'zod'
import { QueryPositiveInt } from '@/web/model/field-types'
import { MaterialProfileLinks, MaterialUpload, MaterialWithProfiles } from '@/web/model/material'
import { MaterialDetail } from '@/web/model/material-detail'
import { answer, done, parseInput, readBody, readQuery, Refusal } from './http/envelope'
import { ownedMaterial } from './materials'
import { signedIn, type OldResource } from './parts'

/** What a browser may show; anything else is only ever saved, so that no upload runs as a page. */
const SHOWN: Record<string, string> = {
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
}

const MaterialQuery = z.object({
  profileId: QueryPositiveInt.optional(),
  /** Several are separated by commas. */
  type: z.string().optional(),
})

export const materialRoutes: OldResource = (api, parts) => {
  const { state, store, materials } = parts

  api.get('/materials', (c) => {
    const { uid } = signedIn(c, parts)
    const { profileId, type } = readQuery(c, MaterialQuery)
    const found = [...state.materials.values()]
      .filter((entry) => entry.uid === uid)
      .filter(({ profileIds }) => !profileId || profileIds.includes(profileId))
      .filter(({ material }) => !type || type.split(',').includes(material.type))
      .toReversed()
    return answer(c, z.array(MaterialWithProfiles), found.map(materials.describe))
  })
  api.post('/materials/file', async (c) => {
    const { uid } = signedIn(c, parts)
    const { file, type, description, profileId } = parseInput(
      MaterialUpload,
      await c.req.parseBody(),
    )
    if (!file) throw new Refusal(422, '文件不能为空')
    if (profileId) store.profiles.own(uid, profileId)
    const entry = materials.add(uid, {
      name: file.name,
      type,
      description,
      profileIds: profileId ? [profileId] : [],
      file: new Uint8Array(await file.arrayBuffer()),
    })
    if (type === 'resume') materials.parse(entry)
    const { path, name } = materials.describe(entry)
    return answer(c, MaterialDetail, { id: entry.id, url: path, path, name, type, description })
  })
  api.put('/materials/:id/profiles', async (c) => {
    const { uid } = signedIn(c, parts)
    const entry = ownedMaterial(state, uid, c.req.param('id'))
    const { profileIds } = await readBody(c, MaterialProfileLinks)
    for (const id of profileIds) store.profiles.own(uid, id)
    entry.profileIds = profileIds
    return done(c)
  })
  api.post('/materials/:id/retry-parse', (c) => {
    materials.parse(ownedMaterial(state, signedIn(c, parts).uid, c.req.param('id')))
    return done(c)
  })
  api.delete('/materials/:id', (c) => {
    state.materials.delete(ownedMaterial(state, signedIn(c, parts).uid, c.req.param('id')).id)
    return done(c)
  })

  api.get('/files/:secret/:name', (c) => {
    const secret = `/api/files/${c.req.param('secret')}/`
    const entry = [...state.materials.values()].find(({ material }) =>
      material.path.startsWith(secret),
    )
    if (!entry) throw new Refusal(404, '文件不存在或已删除')
    const type = SHOWN[extname(entry.material.name).toLowerCase()]
    return c.body(entry.file, 200, {
      'Content-Type': type ?? 'application/octet-stream',
      'Content-Disposition': type ? 'inline' : 'attachment',
      'X-Content-Type-Options': 'nosniff',
    })
  })
}
