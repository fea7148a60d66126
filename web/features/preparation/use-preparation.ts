import { computed, ref, shallowRef } from 'vue'
import { ApiError } from '@/web/core/api/api-error'
import { openConfirmDialog } from '@/web/core/dialogs/open-confirm-dialog'
import { useFormDraft } from '@/web/core/drafts'
import { tellInPlace } from '@/web/core/failure'
import { createFence } from '@/web/core/fence'
import {
  type PreparationPack,
  PreparationUpdate,
  type PreparationView,
} from '@/web/model/interviews/interview-preparation'
import { toast } from '@/web/ui/toast'
import { preparationApi } from './preparation-api'

export interface PreparationPlace {
  id: number
  eventId: number
}

/** How each list of the pack is called to the user who has to mend an item of it. */
const names: Record<string, string> = {
  companyNotes: '公司资料',
  roleNotes: '岗位与经历匹配',
  checklist: '准备事项',
  questions: '练习问题',
  links: '参考链接',
  reportIds: '关联面经',
}

/** One event's preparation: read, edited and saved back with the version that was read. */
export function usePreparation() {
  const loads = createFence()
  const place = shallowRef<PreparationPlace>()
  const view = shallowRef<PreparationView>()
  const pack = ref<PreparationPack>()
  const draft = useFormDraft(pack)
  const isUnsaved = computed(
    () => JSON.stringify(pack.value) !== JSON.stringify(view.value?.preparation),
  )
  const loading = ref(false)
  const saving = ref(false)
  const error = ref('')
  /** Where something is wrong, such as `questions.0.question`, with what to say about it. */
  const faults = shallowRef<ReadonlyMap<string, string>>(new Map())

  async function load(): Promise<void> {
    const current = loads.enter()
    view.value = undefined
    pack.value = undefined
    error.value = ''
    faults.value = new Map()
    if (!place.value) return
    loading.value = true
    try {
      const read = await preparationApi.read(place.value)
      if (!current()) return
      view.value = read
      draft.open(`preparation:${read.eventId}`, structuredClone(read.preparation))
    } catch (failure) {
      if (current()) error.value = tellInPlace(failure, '准备包读取失败，请重试。')
    } finally {
      if (current()) loading.value = false
    }
  }

  function open(wanted: PreparationPlace): Promise<void> {
    place.value = wanted
    return load()
  }

  /** Gives up what was typed, once its writer agrees: it may have to be copied first. */
  async function readAgain(): Promise<void> {
    if (isUnsaved.value) {
      const isGivenUp = await openConfirmDialog('重新读取后，你在这里没保存的填写会丢失。', {
        title: '还有内容没保存',
        confirmText: '仍然读取',
        cancelText: '继续填写',
        variant: 'destructive',
      })
      if (isGivenUp !== true) return
    }
    draft.drop()
    await load()
  }

  /** An answer on its way will find nobody. */
  function close(): void {
    draft.drop()
    loads.enter()
    loading.value = false
  }

  function check(): PreparationUpdate | null {
    const read = PreparationUpdate.safeParse({
      expectedVersion: view.value?.version,
      preparation: pack.value,
    })
    const issues = read.error?.issues ?? []
    faults.value = new Map(
      issues.map(({ path, message }) => {
        const [, list = '', index] = path
        const which = typeof index === 'number' ? ` ${index + 1}` : ''
        return [path.slice(1).join('.'), `${names[String(list)] ?? ''}${which}：${message}`]
      }),
    )
    return read.data ?? null
  }

  /** True when it is stored. */
  async function save(): Promise<boolean> {
    if (saving.value || !place.value || !view.value) return false
    const body = check()
    if (!body) return false
    saving.value = true
    error.value = ''
    try {
      view.value = await preparationApi.save({ ...place.value, body })
      draft.drop()
      draft.open(`preparation:${view.value.eventId}`, structuredClone(view.value.preparation))
      toast.success('准备包已保存')
      return true
    } catch (failure) {
      const isOvertaken = failure instanceof ApiError && failure.status === 409
      const text = isOvertaken
        ? '准备包已被其他页面或助手更新。你的填写仍在，请先复制需要保留的内容，再重新读取。'
        : '保存失败，填写内容已保留，请重试。'
      error.value = tellInPlace(failure, text)
      return false
    } finally {
      saving.value = false
    }
  }

  return {
    view,
    pack,
    isUnsaved,
    loading,
    saving,
    error,
    faults,
    faultText: computed(() => [...faults.value.values()][0]),
    open,
    close,
    readAgain,
    save,
  }
}
