import { reactive, toRaw } from 'vue'
import { useDrafts } from '@/web/core/drafts'
import { failureText, showFailure } from '@/web/core/failure'
import { profileContentApi } from '@/web/features/profiles'
import { normalizeProfileForm, sameValue } from '@/web/model/profile-form'
import type { ProfileRecord } from '@/web/model/profiles/profile-record'
import { toast } from '@/web/ui/toast'
import {
  type EditedProfile,
  editProfileRecord,
  readEditedProfile,
  takeOver,
} from './edited-profile'
import { faultyBasics } from './field-faults'

/** What came of the last press of the button takes the place of what came of the one before. */
const SAVING = { id: 'profile-saving' }

interface Progress {
  stage: 'idle' | 'dirty' | 'saving' | 'saved' | 'error'
  /** Why the last save failed. */
  error: string
  /** What was saved although it can't be right, or is missing. */
  faulty: string
  /** The user waits for this save. */
  byHand: boolean
}

const AUTOSAVE_DELAY = 1500

/** What was not saved yet, and what the server held when it was typed. */
const NO_DRAFT: { edited: Partial<EditedProfile>; base: ProfileRecord | object } = {
  edited: {},
  base: {},
}

/** Windows of one browser save one after another, each on top of what the other has saved. */
const inTurn = (id: number, save: () => Promise<void>): Promise<void> => {
  const locks = navigator.locks as LockManager | null | undefined
  // A page without a secure address has none.
  return locks ? locks.request(`profile-${id}`, save) : save()
}

/**
 * One profile being edited. It saves itself, always to the profile that it was read from, whatever
 * the page shows by then.
 */
export function editProfile(id: number, content: ProfileRecord | null, saved: () => void) {
  const drafts = useDrafts()
  const draftName = `profile:${id}`
  const kept = drafts.find(draftName, NO_DRAFT)
  const form = reactive({ ...editProfileRecord(content), ...kept?.edited })
  const progress: Progress = reactive({ stage: 'idle', error: '', faulty: '', byHand: false })
  /** What the server holds, as far as this page knows. */
  let stored = normalizeProfileForm(kept?.base ?? content).form
  let hasChanges = false
  let timer: ReturnType<typeof setTimeout> | undefined
  let flight: Promise<void> | undefined
  let isWanted = false

  function fail(error: string): void {
    hasChanges = true
    Object.assign(progress, { stage: 'error', error })
  }

  /** True when something stands in the way of saving. */
  function hasProblems(silent: boolean): boolean {
    const { problems } = readEditedProfile(form)
    if (problems.length === 0) return false
    fail(problems.join('；'))
    const [first = ''] = problems
    if (!silent) toast.error(first.includes('缺少') ? `还有必填项没填：${first}` : first, SAVING)
    return true
  }

  /** An expired login or a reload may take the page away before the next save. */
  const keep = () => drafts.keep(draftName, NO_DRAFT, { edited: toRaw(form), base: stored })

  function takeOverStored(now: ProfileRecord | null): void {
    const theirs = normalizeProfileForm(now).form
    const conflicts = takeOver(form, stored, theirs)
    stored = theirs
    if (conflicts.length === 0) return
    toast.warning('这份档案刚刚在别处也改过', {
      description: `「${conflicts.join('」「')}」保留了你在这里填写的内容，请核对`,
      duration: 12_000,
    })
  }

  async function send(silent: boolean): Promise<void> {
    Object.assign(progress, { stage: 'saving', byHand: !silent })
    try {
      await inTurn(id, async () => {
        takeOverStored(await profileContentApi.content({ id }))
        const { form: mine, problems } = readEditedProfile(form)
        // The user went on typing: an entry without its key field would be missing from what is sent.
        if (problems.length > 0) return
        hasChanges = false
        if (silent && sameValue(mine, stored)) return
        await profileContentApi.save({ id, body: mine })
        stored = mine
        saved()
      })
      if (!hasChanges) drafts.drop(draftName)
      const faulty = faultyBasics(stored, Date.now())
        .map((label) => `「${label}」`)
        .join('')
      Object.assign(progress, { stage: hasChanges ? 'dirty' : 'saved', error: '', faulty })
      if (hasChanges && hasProblems(silent)) return
      if (silent) return
      if (faulty) toast.warning(`已保存，${faulty}还要核对`, SAVING)
      else toast.success('资料已保存', SAVING)
    } catch (error) {
      const text = '保存过程发生错误，请检查网络后重试'
      fail(failureText(error, text))
      if (!silent) showFailure(error, text)
    } finally {
      progress.byHand = false
    }
  }

  /** Saves asked for meanwhile become one more save of the latest form. */
  async function sendAll(silent: boolean): Promise<void> {
    isWanted = false
    await send(silent)
    if (isWanted && !hasProblems(true)) await sendAll(true)
  }

  /** Resolves once no save is under way any more. */
  async function save(silent = true): Promise<void> {
    clearTimeout(timer)
    if (!hasProblems(silent)) {
      isWanted = true
      flight ??= sendAll(silent).finally(() => (flight = undefined))
    }
    await flight
  }

  /** Somebody is typing. */
  function touch(): void {
    hasChanges = true
    keep()
  }

  /** After a change that is complete: a field was left, an option chosen, an entry removed. */
  function change(): void {
    touch()
    progress.stage = 'dirty'
    clearTimeout(timer)
    timer = setTimeout(save, AUTOSAVE_DELAY)
  }

  if (kept) {
    takeOverStored(content)
    change()
    toast.info('已恢复上次没保存的内容')
  }

  return {
    id,
    form,
    progress,
    change,
    save,
    touch,
    isUnsaved: () => hasChanges || flight !== undefined,
    async flush(): Promise<void> {
      if (hasChanges || flight) await save()
    },
    /** The profile is gone, or its user has given the changes up. */
    drop(): void {
      clearTimeout(timer)
      drafts.drop(draftName)
      hasChanges = false
    },
    /** Whether all is saved: a résumé is made of the stored profile. */
    async prepareExport(): Promise<boolean> {
      await save()
      if (progress.stage !== 'error') return true
      toast.error(progress.error || '档案尚未保存，请先完成保存')
      return false
    },
    /** Shows what a résumé has added, beside what the user is typing. */
    async refresh(): Promise<void> {
      try {
        await flight
        await inTurn(id, async () => takeOverStored(await profileContentApi.content({ id })))
      } catch (error) {
        showFailure(error, '暂时无法读取最新的档案内容')
      }
    },
  }
}

export type ProfileEditing = ReturnType<typeof editProfile>
