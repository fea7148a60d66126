import type { RunMessage } from './agent-messages'

type Said = RunMessage['history'][number]

/** Before the names of files. */
export const SENT_ALONG = '（随消息附上：'

/** What somebody has said, with the names of the files that they have sent along. */
export const saidWithFiles = (text: string, files: readonly { name: string }[]): string =>
  files.length > 0
    ? `${text}\n${SENT_ALONG}${files.map(({ name }) => name).join('、')}）`.trim()
    : text

const REMEMBERED_ANSWERS = 10
const ANSWER_LENGTH = 2000
/** Of what its user has said; a form is filled in with it once more when its page has gone. */
const WORDS_LENGTH = 40_000

/** What an agent is told of its task so far: all of its user's words, whole, and its own last ones in short. */
export function rememberedOf(said: readonly Said[]): Said[] {
  let [answers, length] = [0, 0]
  const kept = said.toReversed().flatMap((one): Said[] => {
    if (one.role === 'user') {
      length += one.text.length
      return length <= WORDS_LENGTH ? [one] : []
    }
    answers += 1
    return answers <= REMEMBERED_ANSWERS ? [{ ...one, text: one.text.slice(0, ANSWER_LENGTH) }] : []
  })
  return kept.toReversed()
}
