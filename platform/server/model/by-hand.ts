import { captionOf } from '@/platform/server/profiles/form-captions'
import type { TurnView } from './chat-request'
import type { Wish } from './wishes'

const CHANGED = /「(.+?)」填的是「(.*?)」，现在(?:是「(.*?)」|空着)/g

/** Names, and what stood and stands there now, of what has changed since it was filled in. `by` tells who did it. */
export const changesIn = ({ steps }: Pick<TurnView, 'steps'>, by: string) =>
  steps
    .flatMap(({ result }) => result.split('\n\n'))
    .filter((part) => part.includes(by))
    .flatMap((part) =>
      [...part.matchAll(CHANGED)].map(([, name = '', was = '', now = '']) => ({ name, was, now })),
    )

const changedNow = (turn: Pick<TurnView, 'steps'>) => changesIn(turn, '用户自己操作网页以后')

/** Switches are told as boxes. */
const answers = new Map([
  ['已勾选', '是'],
  ['未勾选', '否'],
])

const wishFor = (name: string, value: string): Wish => ({
  label: captionOf(name),
  value: answers.get(value) ?? value,
  isExact: true,
  ...(value === '' && { change: 'none' }),
})

/** What the user has changed in the page by themselves, before or since the agent's last turn. */
export const byHandIn = (turn: Pick<TurnView, 'steps' | 'system'>): Wish[] => [
  ...[...turn.system.matchAll(/^「(.+)」= (".*")$/gm)].map(([, name = '', text = '']) =>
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
