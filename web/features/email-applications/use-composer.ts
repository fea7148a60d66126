import { onMounted, ref, shallowRef, watch } from 'vue'
import { createFence } from '@/web/core/fence'
import { getJobDetail } from '@/web/features/jobs'
import { useProfileStore } from '@/web/features/profiles'
import {
  type EmailCompose,
  type EmailDraft,
  usualAttachments,
} from '@/web/model/applications/email-application'
import type { EmailMailbox } from '@/web/model/applications/email-mailbox'
import { useDesk, type WrittenLink } from './composer-desk'
import { requirementsOfJob } from './composer-rules'
import { emailApplicationApi } from './email-application-api'
import { useSending } from './use-sending'
import { useWriting } from './use-writing'

export interface ComposerProps {
  /** Of the job hall, to apply for. */
  jobId?: number | undefined
  /** To open. */
  draftId?: string | undefined
  /** Only binds a mailbox. */
  bindOnly?: boolean
  /** With `bindOnly`: one that is bound can be changed, too. */
  manage?: boolean
}

/** What was under way for a profile that is not the current one any more. */
interface ProfileWork {
  draft: EmailDraft | null
  form: EmailCompose
  requirements: string
  selection: number[]
  links: WrittenLink[]
}

/** The current profile's applications by e-mail: written, edited, sent, and its mailbox. */
export function useComposer(props: ComposerProps, emitBound: () => void) {
  const profiles = useProfileStore()
  const desk = useDesk()
  const { profileId, work, run, message, materials, job, draft, isLocked } = desk
  const { requirements, selection, links, form } = desk
  const { save, send } = useSending(desk)
  const write = useWriting(desk, save)

  const mailbox = shallowRef<EmailMailbox | null>(null)
  const isLoadingMailbox = ref(false)
  const isBinding = ref(false)
  /** What waits for a mailbox. */
  let onceBound: (() => Promise<void>) | null = null

  const loads = createFence(() => profileId.value)
  const kept = new Map<number, ProfileWork>()

  async function follow(id: number | null, before?: number | null): Promise<void> {
    if (before) {
      const [text, chosen] = [requirements.value, selection.value]
      const mail = { draft: draft.value, form: form.value, links: links.value }
      kept.set(before, { ...mail, requirements: text, selection: chosen })
    }
    desk.startNew()
    const known = id === null ? undefined : kept.get(id)
    requirements.value = known?.requirements ?? desk.findText()
    selection.value = known?.selection ?? []
    if (known) {
      draft.value = known.draft
      form.value = known.form
      links.value = known.links
    }
    closeBinding()
    message.value = ''
    await loadMailbox(id, known !== undefined)
  }

  async function loadMailbox(id: number | null, isKnown: boolean): Promise<void> {
    const current = loads.enter()
    mailbox.value = null
    materials.value = []
    isLoadingMailbox.value = id !== null
    if (id === null) return
    const query = { profileId: id }
    try {
      const [box, offers] = await Promise.all([
        emailApplicationApi.mailbox({ query }),
        emailApplicationApi.materials({ query }),
      ])
      if (!current()) return
      mailbox.value = box ?? null
      materials.value = offers
      if (isKnown || draft.value) return
      selection.value = usualAttachments(offers)
    } catch {
      if (current()) message.value = '档案邮箱加载失败，请刷新重试'
    } finally {
      if (current()) isLoadingMailbox.value = false
    }
  }

  async function generate(thenSave = false): Promise<void> {
    if (mailbox.value) {
      await write(thenSave)
      return
    }
    openBinding()
    onceBound = () => write(thenSave)
  }

  function openBinding(): void {
    if (profileId.value === null || isLoadingMailbox.value || work.value || isBinding.value) return
    message.value = ''
    onceBound = null
    isBinding.value = true
  }

  function closeBinding(): void {
    onceBound = null
    isBinding.value = false
  }

  function takeMailbox(next: EmailMailbox): void {
    const waiting = onceBound
    mailbox.value = next
    closeBinding()
    if (props.bindOnly) emitBound()
    else if (waiting) void waiting()
    else if (draft.value && !isLocked.value) void run('previewing', save)
  }

  async function loadJob(id: number): Promise<void> {
    try {
      job.value = await getJobDetail(id)
      requirements.value = requirementsOfJob(job.value)
    } catch {
      message.value = '岗位信息加载失败，可以直接粘贴招聘原文'
    }
  }

  const isReady = ref(false)
  onMounted(async () => {
    try {
      await profiles.whenLoaded()
      if (props.draftId) await desk.open(props.draftId)
    } catch {
      message.value = '发件邮箱加载失败，请刷新重试'
    }
    if (props.jobId) await loadJob(props.jobId)
    work.value = null
    isReady.value = true
  })

  const stopWaiting = watch(
    () => isReady.value && !isLoadingMailbox.value && message.value === '',
    (canStart) => {
      if (!canStart) return
      stopWaiting()
      if (props.bindOnly && mailbox.value && !props.manage) emitBound()
      else if (props.bindOnly) openBinding()
      else if (job.value) void (job.value.status === 'open' && generate(true))
      else if (!mailbox.value && !isLocked.value) openBinding()
    },
  )

  watch(profileId, follow, { immediate: true })

  return {
    ...desk,
    mailbox,
    isLoadingMailbox,
    isBinding,
    isReady,
    generate,
    send,
    openBinding,
    closeBinding,
    takeMailbox,
    /** Its page may hold no e-mail address: the user copies the text instead. */
    pasteText() {
      desk.startNew()
      requirements.value = ''
      job.value = null
      message.value = '请打开招聘原文，复制目标岗位的招聘要求后粘贴到下方'
    },
    dropJob() {
      job.value = null
      requirements.value = ''
    },
    forgetMailbox: () => (mailbox.value = null),
    reopen: (id: string) => run('opening', () => desk.open(id).catch(() => {})),
  }
}
