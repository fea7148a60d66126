import type { TurnView } from '@/platform/server/model/chat-request'
import { captionOf } from '@/platform/server/profiles/form-captions'
import { changedHeads, changedLine, ownAnswerLine } from '@/web/model/agents/model-texts'
import { TICKED, UNTICKED } from '@/web/model/applications/form-words'
import type { Wish } from './wishes'

const CHANGED = new RegExp(
  [changedLine('(.+?)', '(.*?)', '(.*?)'), changedLine('(.+?)', '(.*?)', '')].join('|'),
  'g',
)

/** Names, and what stood and stands there now, of what has changed since it was filled in. */
export const changesIn = ({ steps }: Pick<TurnView, 'steps'>, when: keyof typeof changedHeads) =>
  steps
    .flatMap(({ result }) => result.split('\n\n'))
    .filter((part) => part.includes(changedHeads[when]))
    .flatMap((part) =>
      [...part.matchAll(CHANGED)].map(([, name, was, now = '', emptied = '', held = '']) => ({
        name: name ?? emptied,
        was: was ?? held,
        now,
      })),
    )

const changedNow = (turn: Pick<TurnView, 'steps'>) => changesIn(turn, 'byHand')

/** Switches are told as boxes. */
const answers = new Map([
  [TICKED, '是'],
  [UNTICKED, '否'],
])

const wishFor = (name: string, value: string): Wish => ({
  label: captionOf(name),
  value: answers.get(value) ?? value,
  isExact: true,
  ...(value === '' && { change: 'none' }),
})

const OWN_ANSWER = new RegExp(`^${ownAnswerLine('(.+)', '(".*")')}$`, 'gm')

/** What the user has changed in the page by themselves, before or since the agent's last turn. */
export const byHandIn = (turn: Pick<TurnView, 'steps' | 'system'>): Wish[] => [
  ...[...turn.system.matchAll(OWN_ANSWER)].map(([, name = '', text = '']) =>
    wishFor(name, JSON.parse(text) as string),
  ),
  ...changedNow(turn).map(({ name, now }) => wishFor(name, now)),
]

/** It stays, and whoever approves of the form is told. */
export function toldByHand(turn: TurnView): string {
  const changes = changedNow(turn).map(
    ({ name, now }) => `「${name}」${now ? `改成了「${now}」` : '空着'}`,
  )
  return changes.length > 0 ? `你在网页上操作以后，${changes.join('，')}，我照这样留着。` : ''
}
