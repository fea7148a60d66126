import { computed, onScopeDispose, ref, shallowRef, watch } from 'vue'
import { openDestructiveConfirmDialog } from '@/web/core/dialogs/open-confirm-dialog'
import { showFailure, tellInPlace } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import { useTracking } from '@/web/core/tracking/use-tracking'
import type { MaterialWithProfiles } from '@/web/model/profiles/material'
import { toast } from '@/web/ui/toast'
import { attachmentCategory, ID_PHOTO, isLinkedTo, OTHER_FILES } from './file-rules'
import { materialApi } from './material-api'
import { profileFileApi } from './profile-file-api'

export type Attachment = MaterialWithProfiles & { id: number }

const TYPES = 'photo,other'

function describeDeletion({ profiles }: Attachment, profileId: number): string {
  const others = profiles.filter(({ id }) => id !== profileId).map(({ name }) => `「${name}」`)
  return others.length > 0
    ? `此附件还用于${others.join('、')}。删除后会从所有关联档案中移除，无法在附件列表中恢复。`
    : '删除后会从附件列表移除，无法恢复。'
}

/** A profile's photos and other files, with the categories that it keeps for them. */
export function useProfileAttachments(profileId: () => number | null) {
  const { track } = useTracking()
  const categories = shallowRef([ID_PHOTO, OTHER_FILES])
  const attachments = shallowRef<Attachment[]>([])
  /** Files of the user's other profiles. */
  const reusable = ref(0)
  const loading = ref(false)
  const failed = ref(false)
  const savingCategory = ref(false)
  const deletingId = ref<number | null>(null)

  const loads = createFence(profileId)
  // Another profile, or a left page: what is under way concerns nobody here.
  const visit = createFence(profileId)
  onScopeDispose(() => {
    loads.enter()
    visit.enter()
  })

  async function load(): Promise<void> {
    const current = loads.enter()
    const id = profileId()
    attachments.value = []
    reusable.value = 0
    failed.value = false
    loading.value = id !== null
    if (!id) return
    try {
      const quietly = { silent: true }
      const [own, names, all] = await Promise.all([
        materialApi.list({ query: { profileId: id, type: TYPES } }, quietly),
        profileFileApi.categories({ id }, quietly),
        materialApi.list({ query: { type: TYPES } }, quietly).catch(() => []),
      ])
      if (!current()) return
      attachments.value = own.flatMap((one) => (one.id ? [{ ...one, id: one.id }] : []))
      categories.value = names
      reusable.value = all.filter((material) => !isLinkedTo(material, id)).length
    } catch (error) {
      if (current()) failed.value = tellInPlace(error, true)
    } finally {
      if (current()) loading.value = false
    }
  }
  watch(profileId, load, { immediate: true })

  /** Answers whether it was saved. */
  async function setCategory({ id: materialId }: Attachment, category: string): Promise<boolean> {
    const id = profileId()
    if (!id || savingCategory.value) return false
    const current = visit.join()
    savingCategory.value = true
    try {
      await profileFileApi.setCategory({ id, materialId, body: { category } })
      if (current()) {
        attachments.value = attachments.value.map((one) =>
          one.id === materialId ? { ...one, category } : one,
        )
      }
      const metadata = { profileId: id, materialId }
      void track({ eventType: 'attachment_category_changed', metadata })
      return true
    } catch (error) {
      showFailure(error, '修改分类失败')
      return false
    } finally {
      savingCategory.value = false
    }
  }

  /** A category of the user's own, for this file and for later ones. */
  async function addCategory(attachment: Attachment, name: string): Promise<boolean> {
    const id = profileId()
    if (!id) return false
    const current = visit.join()
    try {
      const names = await profileFileApi.addCategory({ id, body: { name } })
      if (!current()) return false
      categories.value = names
    } catch (error) {
      showFailure(error, '分类保存失败，请重试')
      return false
    }
    return (await setCategory(attachment, name)) && current()
  }

  async function remove(attachment: Attachment): Promise<void> {
    const id = profileId()
    if (!id || deletingId.value) return
    const current = visit.join()
    const isConfirmed = await openDestructiveConfirmDialog(`删除附件「${attachment.name}」？`, {
      title: '删除附件',
      confirmText: '删除',
      description: describeDeletion(attachment, id),
    })
    if (!isConfirmed || !current() || deletingId.value) return
    deletingId.value = attachment.id
    try {
      await materialApi.remove({ id: attachment.id })
      const metadata = { profileId: id, materialId: attachment.id }
      void track({ eventType: 'attachment_deleted', metadata })
      toast.success('附件已删除')
      if (current()) await load()
    } catch (error) {
      showFailure(error, '删除失败，请重试')
    } finally {
      deletingId.value = null
    }
  }

  function noteReuse(): void {
    void track({ eventType: 'attachment_reused', metadata: { profileId: profileId() } })
    void load()
  }

  /** What a file may be filed under; its own category too, should the list lack it. */
  const categoryOptions = computed(() => [
    ...new Set([...categories.value, ...attachments.value.map(attachmentCategory)]),
  ])

  return {
    attachments,
    categoryOptions,
    reusable,
    loading,
    failed,
    savingCategory,
    deletingId,
    load,
    setCategory,
    addCategory,
    remove,
    noteReuse,
  }
}
