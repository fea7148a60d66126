import { Material, type MaterialType, type MaterialWithProfiles } from '@/web/model/material'
import type { Clock } from './clock'
import { ownedRecord } from './http/envelope'
import type { EventStream } from './http/event-stream'
import { newSecret, type MaterialEntry, type ServerState } from './state'
import type { Store } from './store'

const PARSING_TIME = 3000

export const ownedMaterial = (
  state: ServerState,
  uid: number,
  id: string | number,
): MaterialEntry => ownedRecord(state.materials, uid, id, '材料不存在或已删除')

interface NewMaterial {
  name: string
  type: MaterialType
  description?: string | undefined
  profileIds: number[]
  file: Uint8Array<ArrayBuffer>
}

/** Uploaded files; a résumé is read in the background and an event says how it went. */
export function createMaterials(
  state: ServerState,
  store: Store,
  clock: Clock,
  events: EventStream,
  address: () => string,
) {
  function finishParsing(entry: MaterialEntry) {
    const isReadable = entry.file.length > 0
    const status = isReadable ? 'PARSED' : 'FAILED'
    const error = isReadable ? null : '文件是空的，请重新上传'
    Object.assign(entry.material, { parseStatus: status, parseError: error })
    events.publish(entry.uid, `material:${entry.id}`, 'UPDATE', {
      materialId: entry.id,
      status,
      error,
    })
  }

  function parse(entry: MaterialEntry) {
    Object.assign(entry.material, { parseStatus: 'PARSING', parseError: null })
    clock.after(PARSING_TIME, () => finishParsing(entry))
  }

  return {
    parse,
    add(uid: number, { name, type, description, profileIds, file }: NewMaterial): MaterialEntry {
      const id = state.nextId()
      const at = clock.now()
      const material = Material.parse({
        id,
        uid,
        type,
        name,
        description,
        // Whoever has the address may read the file, as with the hosted storage.
        path: `/api/files/${newSecret()}/${encodeURIComponent(name)}`,
        fileSize: file.length,
        createdAt: at,
        updatedAt: at,
      })
      const entry: MaterialEntry = { id, uid, material, profileIds, file }
      state.materials.set(id, entry)
      return entry
    },
    describe: ({ material, profileIds }: MaterialEntry): MaterialWithProfiles => {
      const profiles = profileIds.flatMap((id) => {
        const name = store.profiles.find(id)?.name
        return name ? [{ id, name }] : []
      })
      return { ...material, path: address() + material.path, profiles }
    },
  }
}

export type Materials = ReturnType<typeof createMaterials>
