import { newSecret } from '@/platform/server/accounts/accounts'
import type { ServerParts } from '@/platform/server/parts'
import { materialPushes } from '@/web/model/calls/materials'
import type { MaterialType, MaterialWithProfiles } from '@/web/model/material'
import type { StoredMaterial } from './kinds'

const PARSING_TIME = 3000

interface NewMaterial {
  name: string
  type: MaterialType
  description?: string | undefined
  profileIds: number[]
  bytes: Uint8Array<ArrayBuffer>
}

type Parts = Pick<ServerParts, 'store' | 'clock' | 'events' | 'later' | 'address'>

/** Uploaded files; a résumé is read in the background and an event says how it went. */
export function createMaterials({ store, clock, events, later, address }: Parts) {
  const { materials, profiles, files } = store

  const planParsing = later.deed('material.parse', (id) => {
    const material = materials.find(id)
    if (!material) return
    const isReadable = Boolean(material.fileSize)
    const status = isReadable ? 'PARSED' : 'FAILED'
    const error = isReadable ? null : '文件是空的，请重新上传'
    materials.change(material, { parseStatus: status, parseError: error })
    const update = { materialId: material.id, status, error } as const
    events.push(material.uid, materialPushes.update, update, id)
  })

  const pathOf = ({ secret, name }: StoredMaterial) =>
    `${address()}/api/files/${secret}/${encodeURIComponent(name)}`

  return {
    pathOf,
    parse(material: StoredMaterial) {
      materials.change(material, { parseStatus: 'PARSING', parseError: null })
      planParsing(PARSING_TIME, material)
    },
    add(uid: number, { bytes, ...known }: NewMaterial): StoredMaterial {
      const at = clock.now()
      const fileSize = bytes.length
      const file = files.put(uid, bytes)
      const times = { createdAt: at, updatedAt: at }
      return materials.put({ uid, ...known, fileSize, file, secret: newSecret(), ...times })
    },
    describe(material: StoredMaterial): MaterialWithProfiles {
      const linked = material.profileIds.flatMap((id) => {
        const name = profiles.find(id)?.name
        return name ? [{ id, name }] : []
      })
      return { ...material, path: pathOf(material), profiles: linked }
    },
  }
}

export type Materials = ReturnType<typeof createMaterials>
