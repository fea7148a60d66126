import { expect, it } from 'vitest'
import { z } from 'zod'
import { resources } from '@/platform/server/resources'
import { testServer } from '@/platform/server/test-client'
import { isHosted, refusedOf } from './hosted-requests'

const WORDS_TELL = 'the to-do goes without it: its words tell'

/**
 * What this server takes beyond a hosted one, and how its callers get on without. What a hosted server has
 * learned meanwhile goes into `hosted-requests.txt` instead.
 */
const more = {
  'DELETE /auth/session': 'the login is forgotten here all the same',
  'DELETE /reports/:reportId/share': 'the page says when the link ends by itself',
  'GET /user/onboarding/resume': 'the profile takes over all of the résumé',
  'PATCH /desktop-agent/applications/:id/state attention.asks=blocked': WORDS_TELL,
  'PATCH /desktop-agent/applications/:id/state attention.asks=captcha': WORDS_TELL,
  'PATCH /desktop-agent/applications/:id/state attention.asks=login': WORDS_TELL,
  'PATCH /desktop-agent/applications/:id/state attention.asks=missing_info': WORDS_TELL,
  'PATCH /desktop-agent/applications/:id/state attention.asks=press': WORDS_TELL,
  'PATCH /desktop-agent/applications/:id/state attention.asks=upload': WORDS_TELL,
  'PATCH /desktop-agent/applications/:id/state submissionConfirmation.operation=received':
    'the to-do goes without its card',
  'PATCH /user/settings keepSiteLogins': 'offered only where the server tells how it stands',
  'POST /apply/tasks again': 'sent only to a server that has refused a second application',
  'POST /apply/tasks/:id/user-question answers.keep': 'sent only where the question names a place',
  'POST /apply/tasks/batch tasks.again': 'as for one',
  'POST /auth/event-ticket': 'the login opens the stream',
  'POST /coach/message questionReply': 'sent only for a card of this server’s own',
  'POST /desktop-agent/applications again': 'as in the cloud',
  'POST /desktop-agent/applications/:id/messages rows.content.isByOthers': 'never sent',
  'POST /desktop-agent/applications/:id/messages rows.content.isSpoken': 'never sent',
  'POST /desktop-agent/applications/:id/messages rows.content.questionAnswers.keep': 'never sent',
  'POST /desktop-agent/applications/:id/messages rows.content.questionReply.answers.keep':
    'never sent',
  'POST /desktop-agent/profiles/:id/facts': 'the client patches the profile',
  'POST /desktop-agent/profiles/:id/patch said': 'sent only to a server that heeds it',
  'POST /desktop-agent/profiles/:id/told': 'nobody was promised anything',
  'POST /desktop-agent/user-facts said': 'as for the profile',
  'POST /user/onboarding/profile changes': 'there is nothing to choose from without the résumé',
}

type Schema = z.core.JSONSchema.JSONSchema

/** `wishes.cities`, and `wishes.recruitTypes=campus` for each word that may stand there. */
function placesIn(schema: Schema, place = ''): [place: string, word?: string][] {
  const { type, properties, items, anyOf = [], oneOf = [], additionalProperties: others } = schema
  const kinds = [...anyOf, ...oneOf, ...(items ? [items as Schema] : [])]
  if (kinds.length > 0) return kinds.flatMap((kind) => placesIn(kind, place))
  const words = schema.enum ?? (schema.const === undefined ? undefined : [schema.const])
  if (words) return (words as string[]).map((word) => [place, word])
  if (type === 'object' && typeof others !== 'object') {
    return Object.entries(properties ?? {}).flatMap(([name, part]) =>
      placesIn(part as Schema, place + (place && '.') + name),
    )
  }
  return type === 'null' ? [] : [[place]]
}

it('takes no more than a hosted server, but for what its callers can do without', () => {
  const calls = resources.flatMap((one) => one(testServer())).map(({ call }) => call)
  const beyond = calls.flatMap(({ method, path, query, body, form }) => {
    const call = `${method} ${path}`
    if (!isHosted(call)) return [call]
    const parts = [query, body, form].filter((part) => part !== undefined)
    return parts
      .map((part) => z.toJSONSchema(part, { io: 'input', unrepresentable: 'any' }))
      .flatMap((schema) => placesIn(schema))
      .flatMap(([place, word]) => refusedOf(call, place, word) ?? [])
      .map((refused) => `${call} ${refused}`)
  })
  expect([...new Set(beyond)].toSorted()).toEqual(Object.keys(more))
})
