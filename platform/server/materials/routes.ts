import { extname } from 'node:path'
import { Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import { fileCalls, materialCalls } from '@/web/model/calls/materials'
import { uploadCalls } from '@/web/model/calls/uploads'
import { MEGABYTE, mostMegabytes } from '@/web/model/profiles/material-rules'

export const materialRoutes = resource(materialCalls, ({ store, materials }) => {
  const own = ({ uid, id }: { uid: number; id: string }) => store.materials.own(uid, id)

  return {
    list: ({ uid, query: { profileId, type } }) =>
      store.materials
        .of(uid)
        .filter(({ profileIds }) => !profileId || profileIds.includes(profileId))
        .filter((material) => !type || type.split(',').includes(material.type))
        .toReversed()
        .map((material) => materials.describe(material, profileId)),
    link({ body: { profileIds }, ...call }) {
      for (const id of profileIds) store.profiles.own(call.uid, id)
      materials.link(own(call), profileIds)
    },
    parseAgain(call) {
      const material = own(call)
      if (material.type !== 'resume') throw new Refusal(409, '只有简历可以解析')
      if (material.parseStatus !== 'PARSING') materials.parse(material)
    },
    remove: (call) => materials.remove(own(call)),
  }
})

export const uploadRoutes = resource(uploadCalls, ({ store, materials }) => ({
  upload({ uid, bytes, form: { file, type, description, profileId } }) {
    if (!file) throw new Refusal(422, '文件不能为空')
    if (file.size === 0) throw new Refusal(422, '文件是空的，请重新上传')
    const most = mostMegabytes[type]
    if (file.size > most * MEGABYTE) throw new Refusal(413, `文件大小不能超过 ${most}MB`)
    if (profileId) store.profiles.own(uid, profileId)
    const profileIds = profileId ? [profileId] : []
    const known = { name: file.name, type, description, profileIds, bytes }
    const material = materials.add(uid, known)
    if (type === 'resume') materials.parse(material)
    const path = materials.pathOf(material)
    return { id: material.id, url: path, path, name: file.name, type, description }
  },
}))

/** What a browser may show; anything else is only ever saved, so that no upload runs as a page. */
const SHOWN: Record<string, string> = {
  '.pdf': 'application/pdf',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
}

export const fileRoutes = resource(fileCalls, ({ store: { materials, files } }) => ({
  read({ secret }) {
    const [material] = materials.under(secret)
    const bytes = material && files.read(material.file)
    if (!bytes) throw new Refusal(404, '文件不存在或已删除')
    const type = SHOWN[extname(material.name).toLowerCase()]
    return new Response(bytes, {
      headers: {
        'Content-Type': type ?? 'application/octet-stream',
        'Content-Disposition': type ? 'inline' : 'attachment',
        'X-Content-Type-Options': 'nosniff',
      },
    })
  },
}))
