import { computed, ref, shallowRef, watch } from 'vue'
import { useDrafts } from '@/web/core/drafts'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { useProfileStore } from '@/web/features/profiles'
import {
  type EmailCompose,
  type EmailDraft,
  type EmailMaterial,
  isLockedDraft,
  MOST_ATTACHMENTS,
} from '@/web/model/applications/email-application'
import type { HallJobDetail } from '@/web/model/jobs/hall-job'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import { toast } from '@/web/ui/toast'
import { composeOf } from './composer-rules'
import { emailApplicationApi } from './email-application-api'
import { useUnsentEdits } from './unsent-edits'

/** A link of the last paste, and the e-mail written for it. */
export interface WrittenLink {
  url: string
  state: 'pending' | 'generating' | 'ready' | 'failed'
  draft?: EmailDraft
  error?: string
}

/** One thing at a time: each refuses the others. */
export type ComposerWork = 'opening' | 'generating' | 'previewing' | 'sending' | 'binding'

const emptyForm = (): EmailCompose => ({
  revision: 1,
  recipients: '',
  subject: '',
  body: '',
  attachments: [],
})

const NO_TEXT = { text: '' }

/** What lies on the composer's desk: the e-mail at hand, or what one is to be written from. */
export function useDesk() {
  const profiles = useProfileStore()
  const edits = useUnsentEdits()
  const texts = useDrafts()
  const { track } = useTracking()

  const profileId = computed(() => profiles.currentProfileId)
  const textName = () => `email-text:${profileId.value}`
  const work = ref<ComposerWork | null>('opening')
  const message = ref('')
  const materials = shallowRef<EmailMaterial[]>([])

  const job = shallowRef<HallJobDetail | null>(null)
  const requirements = ref('')
  const selection = ref<number[]>([])
  const links = ref<WrittenLink[]>([])

  const draft = shallowRef<EmailDraft | null>(null)
  const form = ref(emptyForm())
  const isLocked = computed(() => draft.value !== null && isLockedDraft(draft.value))

  /** Does nothing while something else is under way. */
  async function run(kind: ComposerWork, act: () => Promise<unknown>): Promise<void> {
    if (work.value) return
    work.value = kind
    try {
      await act()
    } finally {
      work.value = null
    }
  }

  watch(
    form,
    () => {
      if (draft.value && !isLocked.value) edits.keep(draft.value, form.value)
    },
    { deep: true },
  )
  // What an e-mail is to be written from waits as well, until there is one.
  watch([requirements, draft], () => {
    if (job.value) return
    const text = draft.value ? '' : requirements.value
    texts.keep(textName(), NO_TEXT, { text })
  })

  function startNew(): void {
    draft.value = null
    links.value = []
    form.value = emptyForm()
  }

  /** False for another profile's draft, which has no place here. */
  function show(next: EmailDraft): boolean {
    if (next.profileId !== profileId.value) return false
    draft.value = next
    form.value = composeOf(next)
    selection.value = next.attachments.map(({ materialId }) => materialId)
    if (isLockedDraft(next)) noteShown(next)
    return true
  }

  function noteShown({ id: draftId, revision }: EmailDraft): void {
    const eventType = TrackingEventType.EMAIL_PREVIEW_OPENED
    void track({ eventType, metadata: { draftId, revision } })
  }

  /** With whatever was typed into it and not sent. */
  async function open(id: string): Promise<void> {
    const { profileId: owner } = await emailApplicationApi.get({ id })
    if (owner !== profileId.value && !(await profiles.switchProfile(owner))) return
    const fresh = await emailApplicationApi.get({ id })
    if (!show(fresh) || isLockedDraft(fresh)) return
    const typed = edits.find(fresh)
    if (!typed) return
    form.value = typed
    selection.value = typed.attachments.map(({ materialId }) => materialId)
  }

  /** False when it is one too many. */
  function toggleAttachment(id: number, isWanted: boolean): boolean {
    if (isWanted && selection.value.length >= MOST_ATTACHMENTS) {
      toast.error(`最多选择 ${MOST_ATTACHMENTS} 个附件`)
      return false
    }
    const others = selection.value.filter((one) => one !== id)
    selection.value = isWanted ? [...others, id] : others
    if (!draft.value) return true
    const { attachments } = form.value
    form.value.attachments = selection.value.map((materialId) => {
      const known = attachments.find((one) => one.materialId === materialId)
      const offer = materials.value.find((one) => one.id === materialId)
      return known ?? { materialId, filename: offer?.name ?? '附件' }
    })
    return true
  }

  return {
    /** What was typed for the current profile and has led to no e-mail yet. */
    findText: () => texts.find(textName(), NO_TEXT)?.text ?? '',
    profileId,
    work,
    run,
    message,
    materials,
    job,
    requirements,
    selection,
    links,
    draft,
    form,
    isLocked,
    startNew,
    show,
    noteShown,
    open,
    toggleAttachment,
  }
}

export type Desk = ReturnType<typeof useDesk>
