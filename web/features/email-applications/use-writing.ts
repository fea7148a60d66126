import { useTracking } from '@/web/core/tracking/use-tracking'
import { EmailCompose } from '@/web/model/applications/email-application'
import { TrackingEventType } from '@/web/model/usage/usage-event-names'
import type { Desk, WrittenLink } from './composer-desk'
import { MOST_LINKS, splitRequirementLinks } from './composer-rules'
import { emailApplicationApi } from './email-application-api'
import { emailFailureText } from './email-link-queue'
import { useEmailTodosStore } from './email-todos-store'

const WRITERS = 2

/** Lets the server write: one e-mail for a text or a job, or one for each pasted link. */
export function useWriting(desk: Desk, save: () => Promise<unknown>) {
  const { profileId, message, requirements, selection, job, links, show, run } = desk
  const todos = useEmailTodosStore()
  const { track } = useTracking()

  async function write(thenSave: boolean): Promise<void> {
    message.value = ''
    const urls = splitRequirementLinks(requirements.value)
    if (urls.length > MOST_LINKS) {
      message.value = `每次最多粘贴 ${MOST_LINKS} 个招聘链接`
      return
    }
    links.value = urls.map((url) => ({ url, state: 'pending' }))
    const owner = profileId.value ?? 0
    await (urls.length > 0 ? writeForLinks(owner, links.value) : writeForText(owner, thenSave))
    void todos.refresh()
  }

  async function writeForText(owner: number, thenSave: boolean): Promise<void> {
    const body = {
      profileId: owner,
      requirements: requirements.value,
      materialIds: selection.value,
      jobId: job.value?.id,
    }
    try {
      const isShown = show(await emailApplicationApi.generate({ body }))
      if (isShown && thenSave && EmailCompose.safeParse(desk.form.value).success) await save()
    } catch (error) {
      if (profileId.value === owner) message.value = emailFailureText(error)
    }
  }

  async function writeForLinks(owner: number, rows: WrittenLink[]): Promise<void> {
    const { EMAIL_BATCH_GENERATION_STARTED, EMAIL_BATCH_GENERATION_COMPLETED } = TrackingEventType
    const total = rows.length
    const materialIds = [...selection.value]
    if (total > 1) {
      void track({ eventType: EMAIL_BATCH_GENERATION_STARTED, metadata: { count: total } })
    }
    const writeNext = async (): Promise<void> => {
      const row = rows.find(({ state }) => state === 'pending')
      if (!row) return
      row.state = 'generating'
      const { url } = row
      const body = { profileId: owner, sourceUrl: url, requirements: url, materialIds }
      try {
        row.draft = await emailApplicationApi.generate({ body }, { silent: true })
        row.state = 'ready'
      } catch (error) {
        row.error = emailFailureText(error)
        row.state = 'failed'
      }
      await writeNext()
    }
    await Promise.all(Array.from({ length: WRITERS }, writeNext))

    const written = rows.flatMap((row) => row.draft ?? [])
    const isShown = written[0] && show(written[0])
    if (total > 1) {
      const metadata = { total, created: written.length, failed: total - written.length }
      void track({ eventType: EMAIL_BATCH_GENERATION_COMPLETED, metadata })
    } else if (isShown) links.value = []
  }

  return (thenSave = false) => run('generating', () => write(thenSave))
}
