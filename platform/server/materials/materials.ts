import { newSecret } from '@/platform/server/accounts/accounts'
import type { ServerParts } from '@/platform/server/parts'
import { completeWishes } from '@/platform/server/profiles/wishes'
import { createResumeModel, readWithModel } from '@/platform/server/resumes/model-reader'
import type { ReadResume, ReadResumeFile } from '@/platform/server/resumes/read-resume-file'
import { materialPushes } from '@/web/model/calls/materials'
import { JsonObject } from '@/web/model/field-types'
import { hasProfileContent, normalizeProfileForm } from '@/web/model/profile-form'
import type { MaterialType, MaterialWithProfiles } from '@/web/model/profiles/material'
import { latestResume } from '@/web/model/profiles/material-rules'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import type { StoredMaterial } from './kinds'

/** Longer than the slowest model reads. */
const READ_AGAIN_AFTER = 120_000

interface NewMaterial {
  name: string
  type: MaterialType
  description?: string | undefined
  profileIds: number[]
  bytes: Uint8Array<ArrayBuffer>
}

type Parts = Pick<
  ServerParts,
  'store' | 'clock' | 'events' | 'later' | 'address' | 'realModel' | 'log'
>

/** Uploaded files; a résumé is read in the background and an event says how it went. */
export function createMaterials(parts: Parts, readResumeFile: ReadResumeFile) {
  const { store, clock, events, later, address, realModel, log } = parts
  const { materials, profiles, files } = store
  const readFile = realModel
    ? readWithModel(createResumeModel(realModel, log), readResumeFile)
    : readResumeFile
  let isClosed = false

  const planParsing = later.deed('material.parse', (id) => {
    const material = materials.find(id)
    if (!material) return
    // Whoever stops the server meanwhile only delays the reading.
    planParsing(READ_AGAIN_AFTER, material)
    read(material).catch((error: unknown) => {
      if (isClosed) return
      log(error instanceof Error ? (error.stack ?? error.message) : String(error))
      store.together(() => note(material, { status: 'FAILED', error: '简历解析失败，请重试' }))
    })
  })

  async function read({ id, file }: StoredMaterial): Promise<void> {
    const found = await readFile(files.read(file) ?? new Uint8Array())
    if (isClosed) return
    store.together(() => {
      const material = materials.find(id)
      if (material?.parseStatus === 'PARSING') note(material, found)
    })
  }

  function note(material: StoredMaterial, outcome: ReadResume): void {
    later.callOff(material)
    const { status, error = null, text = null, record = null } = outcome
    const found = {
      rawContent: text,
      parsedData: record && JsonObject.parse(record),
      isFromPicture: outcome.isFromPicture ?? false,
    }
    materials.change(material, { parseStatus: status, parseError: error, ...found })
    const filledProfileIds = record ? fillEmptyProfiles(material, record) : []
    const update = { materialId: material.id, status, error, filledProfileIds } as const
    events.push(material.uid, materialPushes.update, update, material.id)
  }

  /** A profile with content of its own changes only by its user's choice. */
  function fillEmptyProfiles({ profileIds }: StoredMaterial, record: ProfileRecord): number[] {
    const empty = profileIds
      .flatMap((id) => profiles.find(id) ?? [])
      .filter((profile) => !hasProfileContent(profile.record))
    for (const profile of empty) {
      // How its user likes to apply may stand there already.
      const { application_preferences = record.application_preferences } = profile.record ?? {}
      profiles.change(profile, {
        record: { ...record, application_preferences },
        preferences: completeWishes(profile.preferences, record),
      })
    }
    return empty.map(({ id }) => id)
  }

  const pathOf = ({ secret, name }: StoredMaterial) =>
    `${address()}/api/files/${secret}/${encodeURIComponent(name)}`

  /** Profiles that had chosen it for their applications follow the newest upload again. */
  function release({ id, uid }: StoredMaterial, isLost: (profileId: number) => boolean) {
    for (const profile of profiles.of(uid)) {
      if (profile.activeResumeId !== id || !isLost(profile.id)) continue
      profiles.change(profile, { activeResumeId: null, activeResumePinned: false })
    }
  }

  /** Called before a résumé comes: what applications attach by now stays until its user chooses. */
  function keepAttached(uid: number, profileIds: readonly number[]) {
    for (const profile of profileIds.flatMap((id) => profiles.find(id) ?? [])) {
      if (profile.activeResumePinned || profile.followsUploads) continue
      const linked = materials.of(uid).filter((known) => known.profileIds.includes(profile.id))
      const attached = latestResume(linked)
      if (attached?.parseStatus !== 'PARSED') continue
      profiles.change(profile, { activeResumeId: attached.id, activeResumePinned: true })
    }
  }

  function remove(material: StoredMaterial) {
    release(material, () => true)
    later.callOff(material)
    materials.drop(material)
    files.drop(material.file)
  }

  return {
    pathOf,
    remove,
    /** Which profiles use it from now on. */
    link(material: StoredMaterial, profileIds: number[]) {
      release(material, (profileId) => !profileIds.includes(profileId))
      const added = profileIds.filter((id) => !material.profileIds.includes(id))
      if (material.type === 'resume') keepAttached(material.uid, added)
      const linked = materials.change(material, { profileIds })
      const { form } = normalizeProfileForm(linked.parsedData)
      if (hasProfileContent(form)) fillEmptyProfiles(linked, form)
    },
    /** A profile that is deleted takes along what no other one uses. */
    removeWith(profile: { id: number; uid: number }) {
      for (const material of materials.of(profile.uid)) {
        if (!material.profileIds.includes(profile.id)) continue
        const others = material.profileIds.filter((id) => id !== profile.id)
        if (others.length === 0) remove(material)
        else materials.change(material, { profileIds: others })
      }
    },
    /** What can be read in it; empty for a picture. */
    async textOf({ rawContent, file }: StoredMaterial): Promise<string> {
      return rawContent ?? (await readResumeFile(files.read(file) ?? new Uint8Array())).text ?? ''
    },
    parse(material: StoredMaterial) {
      materials.change(material, { parseStatus: 'PARSING', parseError: null })
      planParsing(0, material)
    },
    add(uid: number, { bytes, ...known }: NewMaterial): StoredMaterial {
      if (known.type === 'resume') keepAttached(uid, known.profileIds)
      const at = clock.now()
      const fileSize = bytes.length
      const file = files.put(uid, bytes)
      const times = { createdAt: at, updatedAt: at }
      return materials.put({ uid, ...known, fileSize, file, secret: newSecret(), ...times })
    },
    /** With a profile's id it tells what that profile files it under. */
    describe(material: StoredMaterial, profileId?: number): MaterialWithProfiles {
      const linked = material.profileIds.flatMap((id) => {
        const name = profiles.find(id)?.name
        return name ? [{ id, name }] : []
      })
      const category = profileId && material.categories[profileId]
      return { ...material, path: pathOf(material), profiles: linked, category: category || null }
    },
    /** What is being read then is read again by the next server. */
    close: () => void (isClosed = true),
  }
}

export type Materials = ReturnType<typeof createMaterials>
