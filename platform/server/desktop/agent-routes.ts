import { findCoachTool } from '@/platform/server/coach/tools'
import { Refusal } from '@/platform/server/http/envelope'
import { ownCalls } from '@/platform/server/http/own-calls'
import { pageOf } from '@/platform/server/http/page-of'
import { resource } from '@/platform/server/http/resource'
import { patchRecord } from '@/platform/server/profiles/edit-record'
import { agentCalls, siteNoteCalls } from '@/web/model/calls/agents'
import type { JsonObject } from '@/web/model/field-types'
import { askAbout, unsaidChanges, unsaidFacts } from '@/web/model/profiles/profile-facts'

const tokenOf = ({ headers }: Request) => (headers.get('Authorization') ?? '').slice(7)

export const agentRoutes = resource(agentCalls, (parts) => {
  const { profiles, userFacts } = parts.store
  const report =
    (kind: string) =>
    ({ uid, body }: { uid: number; body: JsonObject }) =>
      void parts.state.received.agentReports.push({ uid, kind, body })

  return {
    skills: () => ({ revision: 'none', skills: [] }),
    profile({ uid, id }) {
      const { id: profileId, name, record: form } = profiles.own(uid, id)
      return { id: profileId, name, form }
    },
    patchProfile({ uid, id, body: { patch, said } }) {
      const profile = profiles.own(uid, id)
      const record = patchRecord(profile.record, patch)
      const unsaid = said ? unsaidChanges(profile.record, record, said) : []
      if (unsaid.length > 0) return askAbout(unsaid, said ?? [])
      profiles.change(profile, { record })
      return { profile: record }
    },
    keepFacts({ uid, id, body: { taskId, facts } }) {
      const told = parts.answers.keepAnswers(profiles.own(uid, id), taskId, facts)
      return { profile: profiles.own(uid, id).record!, told }
    },
    keepTold({ uid, id, body: { taskId, text, before = '', fields } }) {
      const told = parts.answers.keepToldIn(profiles.own(uid, id), taskId, text, before, fields)
      return { profile: told ? profiles.own(uid, id).record : null, told }
    },
    facts: ({ uid }) => ({ items: userFacts.of(uid).map(({ fact }) => fact) }),
    rememberFacts({ uid, body: { items, said } }) {
      const unsaid = said ? unsaidFacts(items, said) : []
      if (unsaid.length > 0) return askAbout(unsaid, said ?? [])
      for (const fact of items) userFacts.put({ uid, fact })
      return null
    },
    reportSite: report('site-feedback'),
    draftSkill: report('skill-drafts'),
    async callTool({ uid, name, body, request }) {
      const tool = findCoachTool(name)
      if (!tool) throw new Refusal(404, '请求的资源不存在')
      const calls = ownCalls(parts.address(), tokenOf(request))
      try {
        return await tool({ ...parts, uid, calls }, body)
      } catch (error) {
        // A missing record is told from a missing tool, which nobody calls again.
        const isMissing = error instanceof Refusal && error.status === 404
        throw isMissing ? new Refusal(422, error.message) : error
      }
    },
  }
})

const SNIPPET_LENGTH = 160

export const siteNoteRoutes = resource(siteNoteCalls, ({ store: { siteNotes }, clock }) => {
  const find = (uid: number, id: string | number) => {
    const note = siteNotes.find(id)
    if (note?.uid !== uid) throw new Refusal(422, '经验不存在或已删除')
    return note
  }
  const marks = () => ({ updatedAt: new Date(clock.now()), revision: crypto.randomUUID() })

  return {
    create({ uid, body: { domain = null, ...note } }) {
      const createdAt = new Date(clock.now())
      return siteNotes.put({ uid, ...note, domain, createdAt, ...marks() })
    },
    edit({ uid, id, body: { expectedRevision, ...changes } }) {
      const note = find(uid, id)
      const { domain = note.domain } = changes
      if (expectedRevision !== note.revision) throw new Refusal(409, '经验已被更新，请重新读取')
      return siteNotes.change(note, { ...changes, domain, ...marks() })
    },
    read({ uid, body: { id, startLine = 1, endLine = Infinity } }) {
      const note = find(uid, id)
      const lines = note.markdown.split('\n')
      const last = Math.min(endLine, lines.length)
      return {
        ...note,
        markdown: lines.slice(startLine - 1, last).join('\n'),
        lineCount: lines.length,
        window: { startLine, endLine: last, isPartial: startLine > 1 || last < lines.length },
      }
    },
    search({ uid, body: { query, kind, ...page } }) {
      const words = [...new Set(query.toLowerCase().split(/\s+/))]
      const found = siteNotes
        .of(uid)
        .filter((note) => !kind || note.kind === kind)
        .map((note) => {
          const text = `${note.title} ${note.domain ?? ''} ${note.markdown}`.toLowerCase()
          const matchedTerms = words.filter((word) => text.includes(word))
          return { ...note, snippet: note.markdown.slice(0, SNIPPET_LENGTH), matchedTerms }
        })
        .filter(({ matchedTerms }) => matchedTerms.length > 0)
        .toSorted((a, b) => b.matchedTerms.length - a.matchedTerms.length)
      return pageOf(found, page)
    },
  }
})
