import type { Context } from 'hono'
import { z } from 'zod'
import { JsonObject } from '@/web/model/field-types'
import { ProfileRecord } from '@/web/model/profile-record'
import {
  SiteExperienceNote,
  SiteNoteCreate,
  SiteNoteReadRequest,
  SiteNoteSearch,
  SiteNoteSearchResult,
  SiteNoteUpdate,
  SiteNoteWindow,
} from '@/web/model/site-note'
import { answer, done, readBody, Refusal } from './http/envelope'
import { signedIn, type OldResource } from './parts'

const SNIPPET_LENGTH = 160

const Facts = z.object({ items: z.array(JsonObject) })
const Patch = z.object({ patch: JsonObject })
const Completion = z.object({ url: z.string().nullish(), note: z.string().nullish() })

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value)

/** Records are merged, lists and plain values replaced. */
function merged(known: unknown, patch: unknown): unknown {
  if (!isRecord(known) || !isRecord(patch)) return patch
  const changes = Object.entries(patch).map(([key, value]) => [key, merged(known[key], value)])
  return { ...known, ...Object.fromEntries(changes) }
}

const userCalls: OldResource = (api, parts) => {
  const { state, store, tasks, clock } = parts
  const facts = (c: Context) => {
    const { uid } = signedIn(c, parts)
    const known = state.userFacts.get(uid) ?? []
    state.userFacts.set(uid, known)
    return known
  }
  api.get('/desktop-agent/user-facts', (c) => answer(c, Facts, { items: facts(c) }))
  api.post('/desktop-agent/user-facts', async (c) => {
    facts(c).push(...(await readBody(c, Facts)).items)
    return done(c)
  })
  api.post('/desktop-agent/profiles/:id/patch', async (c) => {
    const profile = store.profiles.own(signedIn(c, parts).uid, c.req.param('id'))
    const changed = ProfileRecord.safeParse(
      merged(profile.record, (await readBody(c, Patch)).patch),
    )
    if (!changed.success) throw new Refusal(422, '档案内容不正确')
    store.profiles.change(profile, { record: changed.data })
    return answer(c, z.object({ profile: ProfileRecord }), { profile: changed.data })
  })
  api.post('/desktop-agent/applications/:id/service-completed', async (c) => {
    const entry = tasks.get(c.req.param('id'), signedIn(c, parts).uid)
    const { note } = await readBody(c, Completion)
    const serviceCompletedAt = new Date(clock.now())
    tasks.update(entry, { serviceCompletedAt, serviceCompletionNote: note })
    return done(c)
  })
  api.post('/desktop-agent/applications/:id/review/confirmed', (c) => {
    const entry = tasks.get(c.req.param('id'), signedIn(c, parts).uid)
    const { submissionConfirmation: card } = entry.task
    if (card) {
      tasks.update(entry, { submissionConfirmation: { ...card, status: 'approved' } })
    }
    return done(c)
  })
}

/** What agents learned of recruiting sites; all users' agents share it. */
const noteCalls: OldResource = (api, parts) => {
  const { state, clock } = parts
  const find = (id: number) => {
    const note = state.siteNotes.get(id)
    if (!note) throw new Refusal(422, '经验不存在或已删除')
    return note
  }
  const keep = (note: Omit<SiteExperienceNote, 'updatedAt' | 'revision'>) => {
    const kept = { ...note, updatedAt: new Date(clock.now()), revision: crypto.randomUUID() }
    state.siteNotes.set(note.id, kept)
    return kept
  }

  api.post('/desktop-agent/memories', async (c) => {
    signedIn(c, parts)
    const { domain = null, ...note } = await readBody(c, SiteNoteCreate)
    const createdAt = new Date(clock.now())
    return answer(c, SiteExperienceNote, keep({ ...note, domain, id: state.nextId(), createdAt }))
  })
  api.patch('/desktop-agent/memories/:id', async (c) => {
    signedIn(c, parts)
    const note = find(Number(c.req.param('id')))
    const {
      expectedRevision,
      domain = note.domain,
      ...changes
    } = await readBody(c, SiteNoteUpdate.omit({ id: true }))
    if (expectedRevision !== note.revision) throw new Refusal(409, '经验已被更新，请重新读取')
    return answer(c, SiteExperienceNote, keep({ ...note, ...changes, domain }))
  })
  api.post('/desktop-agent/memories/read', async (c) => {
    signedIn(c, parts)
    const { id, startLine = 1, endLine = Infinity } = await readBody(c, SiteNoteReadRequest)
    const note = find(id)
    const lines = note.markdown.split('\n')
    const last = Math.min(endLine, lines.length)
    return answer(c, SiteNoteWindow, {
      ...note,
      markdown: lines.slice(startLine - 1, last).join('\n'),
      lineCount: lines.length,
      window: { startLine, endLine: last, isPartial: startLine > 1 || last < lines.length },
    })
  })
  api.post('/desktop-agent/memories/search', async (c) => {
    signedIn(c, parts)
    const { query, kind, page, pageSize } = await readBody(c, SiteNoteSearch)
    const words = [...new Set(query.toLowerCase().split(/\s+/))]
    const found = [...state.siteNotes.values()]
      .filter((note) => !kind || note.kind === kind)
      .map((note) => {
        const text = `${note.title} ${note.domain ?? ''} ${note.markdown}`.toLowerCase()
        const matchedTerms = words.filter((word) => text.includes(word))
        return { ...note, snippet: note.markdown.slice(0, SNIPPET_LENGTH), matchedTerms }
      })
      .filter(({ matchedTerms }) => matchedTerms.length > 0)
      .toSorted((a, b) => b.matchedTerms.length - a.matchedTerms.length)
    const items = found.slice((page - 1) * pageSize, page * pageSize)
    return answer(c, SiteNoteSearchResult, { items, total: found.length, page, pageSize })
  })
  // People read these, and none is here.
  for (const kind of ['site-feedback', 'skill-drafts']) {
    api.post(`/desktop-agent/${kind}`, async (c) => {
      const { uid } = signedIn(c, parts)
      state.received.agentReports.push({ uid, kind, body: await readBody(c, JsonObject) })
      return done(c)
    })
  }
}

/** What agents read and write for their users besides the application itself. */
export const agentRoutes: OldResource = (api, parts) => {
  userCalls(api, parts)
  noteCalls(api, parts)
}
