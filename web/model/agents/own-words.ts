import type { Exchange } from '@/web/model/applications/chosen-job'
import type { TaskMessage } from '@/web/model/applications/task-message'
import { fnv1a } from '@/web/model/hash'
import type { AskFirst } from './agent-commands'
import { isAskedFirst } from './message-texts'
import { type AskUserQuestion, CONSENT, isConsent, type QuestionAnswer } from './question'
import { collectQuestionCards } from './question-cards'

type Said = Pick<TaskMessage, 'role' | 'content'>

const ADDRESS = /https?:\/\/[^\s，。；、）」]+/gi
/** Of what people write themselves, besides the addresses that they name. */
const WRITTEN_LENGTH = 120
const LENGTH_PER_ADDRESS = 30

/** An e-mail or an announcement that somebody brings along: others wrote it. */
export function isBrought(text: string): boolean {
  const addresses = text.match(ADDRESS) ?? []
  const written = text.replaceAll(ADDRESS, '').length
  return written > WRITTEN_LENGTH + LENGTH_PER_ADDRESS * addresses.length
}

/** An address leads to what others have written. */
const hasBrought = (text: string) => text.search(ADDRESS) >= 0 || isBrought(text)

/** Names a question of the system's own without a word of what it is about. */
export const questionId = (about: string) => `${CONSENT}${fnv1a(about).toString(36)}`

const isDeclined = (question: AskUserQuestion, { selected, custom }: QuestionAnswer) =>
  isConsent(question) && !custom && !selected.includes(question.options?.[0]?.label ?? '')

/** Asks, but nothing that the user has declined: that stands among their words by its id. */
export function askFirst(
  questions: readonly AskUserQuestion[],
  words: readonly string[],
): AskFirst {
  const isKnown = ({ id }: AskUserQuestion) => words.includes(id)
  return {
    askFirst: questions.filter((question) => !isKnown(question)),
    declined: questions.filter(isKnown).map(({ question }) => question),
  }
}

const isByOthers = ({ content }: Said) =>
  content.type === 'tool_result' && content.isByOthers === true

/** What was chosen on a card and what was typed there; never the question, which is an agent's. */
const answersIn = (messages: readonly Said[]): string[] =>
  collectQuestionCards(messages.filter((one) => !isByOthers(one))).flatMap(
    ({ questions, answers = [] }) =>
      answers.flatMap((answer) => {
        const { id, selected, custom } = answer
        const question = questions.find((one) => one.id === id)
        if (question && isDeclined(question, answer)) return id
        const { options = [] } = question ?? {}
        const chosen = options.filter(({ label }) => selected.includes(label))
        // Whoever agrees to what a card tells has said all of it.
        const told = question && isConsent(question) ? question.detail : ''
        const texts = chosen.map(
          ({ label, description = told }) => `${label}（${description ?? ''}）`,
        )
        return custom ? [...texts, custom] : texts
      }),
  )

/** Of any other tool's results strangers may have written a part: pages, files, and jobs down to their titles. */
const ABOUT_USER = new Set([
  'ask_user_question',
  'request_user_action',
  'skill',
  'get_career_overview',
  'read_profile',
  'manage_profile',
  'edit_profile',
  'update_job_preferences',
  'remember_user_info',
  'list_materials',
  'link_material',
])
/** The user's own records, which are called what employers have called them. */
const RECORDS = new Set([
  'list_calendar',
  'create_calendar_event',
  'update_calendar_event',
  'complete_calendar_event',
  'delete_calendar_event',
  'read_interview_preparation',
  'save_interview_preparation',
  'read_career_timeline',
  'record_career_feedback',
  'save_job',
  'add_tracked_position',
  'update_progress',
  'update_application_deadline',
  'start_application',
  'start_applications',
  'application_status',
])
const TALK_LENGTH = 2000
const MOST_TALK = 20

const isUsersText = ({ role, content }: Said) =>
  role === 'user' && content.type === 'text' && !content.questionReply

const isOutside = ({ content }: Said) =>
  content.type === 'tool_result' &&
  ((!ABOUT_USER.has(content.name) && !RECORDS.has(content.name)) || isAskedFirst(content))

/** What the system has asked about is decided on its card, whatever is said of it meanwhile: by its id. */
const waitingIn = (messages: readonly Said[]): string[] =>
  collectQuestionCards(messages).flatMap(({ state, questions }) =>
    state === 'open' ? questions.filter(isConsent).map(({ id }) => id) : [],
  )

/**
 * What user and agent have said to each other since the agent last read what strangers have written: from
 * the user's next words to their last. What the agent has said since, nobody has answered: it may be what a
 * page has taught it to say.
 */
function talkIn(messages: readonly Said[]): string[] {
  const later = messages.slice(messages.findLastIndex(isOutside) + 1)
  const first = later.findIndex(isUsersText)
  const talk = first < 0 ? [] : later.slice(first, later.findLastIndex(isUsersText) + 1)
  return talk
    .flatMap(({ content }) =>
      content.type === 'text' && !content.questionReply ? content.text.slice(0, TALK_LENGTH) : [],
    )
    .slice(-MOST_TALK)
}

/** An agent forgets what its tools have told it once its turn is over. */
const turnOf = (messages: readonly Said[]) =>
  messages.slice(
    messages.findLastIndex(
      (one, at) => isUsersText(one) && messages[at - 1]?.content.type !== 'tool_result',
    ),
  )

/** Whether the agent has read what somebody else than its user has written. */
const hasOthers = (message: Said) =>
  isOutside(message) ||
  (message.role === 'user' && message.content.type === 'text' && hasBrought(message.content.text))
const isRecord = ({ content }: Said) => content.type === 'tool_result' && RECORDS.has(content.name)

const SHOWN_LENGTH = 3000
const MOST_EXCHANGES = 20

/** What the user says to the agent's last texts, or to what it has saved for them, and what they answer on its cards. */
function exchangesIn(messages: readonly Said[]): Exchange[] {
  const exchanges: Exchange[] = []
  let shown = ''
  for (const message of messages) {
    const { role, content } = message
    const isSaved = content.type === 'tool_result' && content.name === 'save_job'
    if (isUsersText(message) && content.type === 'text') {
      if (!isBrought(content.text)) exchanges.push({ shown, said: content.text })
      shown = ''
    } else if (isSaved || (role === 'assistant' && content.type === 'text')) {
      shown = `${shown}\n${content.text ?? ''}`.trim().slice(-SHOWN_LENGTH)
    }
  }
  const cards = collectQuestionCards(messages.filter((one) => !isByOthers(one)))
  const chosen = cards.flatMap(({ questions, answers = [] }) =>
    answers.flatMap(({ id, selected, custom }) => {
      const question = questions.find((one) => one.id === id)
      if (!question || isConsent(question)) return []
      const options = (question.options ?? []).map(({ label }) => `- ${label}`)
      const asked = [question.question, ...options].join('\n')
      return [...selected, custom].flatMap((said) => (said ? { shown: asked, said } : []))
    }),
  )
  return [...exchanges, ...chosen].slice(-MOST_EXCHANGES)
}

/** The user's own words and answers: what an agent does in their name stands in them. */
export function ownWordsIn(messages: readonly Said[]): string[] {
  const written = messages.flatMap(({ role, content }) =>
    role === 'user' && content.type === 'text' && !content.questionReply ? content.text : [],
  )
  return [...written.filter((text) => !isBrought(text)), ...answersIn(messages)]
}

/** What an agent's deeds are held against. */
export interface Heard {
  said: string[]
  /** With the ids of the system's own questions that still wait. */
  talk: string[]
  /** Nobody else was read in all of the conversation, nor in this turn a name that employers have given. */
  isPrivate: boolean
  exchanges: Exchange[]
}
export const heardIn = (messages: readonly Said[]): Heard => ({
  said: ownWordsIn(messages),
  talk: [...waitingIn(messages), ...talkIn(messages)],
  isPrivate: !messages.some(hasOthers) && !turnOf(messages).some(isRecord),
  exchanges: exchangesIn(messages),
})
