import { changedHeads, changedLine } from '@/web/model/agents/model-texts'
import { TICKED, UNTICKED } from '@/web/model/applications/form-words'
import { fieldName, plain } from './form-answers'
import { nameAmong } from './own-answers'
import type { PageNode, PageView } from './page/view'
import type { AgentTool, AgentTools } from './tools'

/** What the agent has filled in, by the reference of the control, and how the control showed it then. */
export type Given = ReadonlyMap<string, { name: string; value: string; shown: string }>

interface Kept {
  /** In its document. */
  ref: string | undefined
  openedAt: number
  address: string
  name: string
  /** Which of those that are called so. */
  place: number
  /** What was filled in. */
  value: string
  /** What it held when it was last looked at. */
  seen: string
}

const BOXES = /^(checkbox|radio|switch)$/
/** One of several answers to a question. */
const CHOICES = /^(checkbox|radio)$/
const TYPED = /^(textbox|searchbox|spinbutton)$/
/** With so many names in common it is the same page, drawn anew. */
const MOSTLY_SAME = 0.6
/** More at once are a form that was closed, or is free for its next entry. */
const MOST_EMPTIED = 0.3

const heldBy = ({ role, value, states }: PageNode): string => {
  if (!BOXES.test(role)) return value
  return states.includes('checked') ? TICKED : UNTICKED
}

const bare = (text: string) =>
  text
    .normalize('NFKC')
    .replaceAll(/[^\p{L}\p{N}]/gu, '')
    .toLowerCase()
const numbersIn = (text: string) => (text.match(/\d+/g) ?? []).map(Number).join()

/** Sites write dates and numbers their own way, and hide a part of some. */
function saysSame(one: string, other: string): boolean {
  const isDate = /^[\d\s年月日./:-]+$/.test(`${one}${other}`)
  if (bare(one) === bare(other) || (isDate && numbersIn(one) === numbersIn(other))) return true
  const [masked, whole] = one.includes('*') ? [one, other] : [other, one]
  const [start = '', ...ends] = masked.split(/\*+/).map(bare)
  return ends.length > 0 && bare(whole).startsWith(start) && bare(whole).endsWith(ends.at(-1)!)
}

const tell = ({ name, value }: Kept, now: string) => changedLine(name, value, now)
/** What to do about what has changed, by when it did. */
const advice = {
  now: '请改回来，拿不准就问用户。',
  pressed: '不是你要的才改回来。',
  before: '用户说过要改的就保留，拿不准就问用户。',
  byHand: '照网页上的留着，不要改回去，也不用再问。',
}
const told = (lines: string[], when: keyof typeof advice) =>
  lines.length > 0 && [changedHeads[when], ...lines, advice[when]].join('\n')

/** Fields of which a question speaks: whoever fills them in on the page has answered there. */
export const openFields = ({ nodes }: PageView, question: string): Given =>
  new Map(
    nodes.flatMap(({ ref, role, name, value }) => {
      const isAsked = plain(name) !== '' && question.includes(plain(name))
      const isOpen = ref && TYPED.test(role) && value === '' && isAsked
      return isOpen ? [[ref, { name, value, shown: value }] as const] : []
    }),
  )

/** Remembers what was filled in for each task: a site may write over it when a file goes up, or any time later. */
export function createKeptFields() {
  const tasks = new Map<string, Kept[]>()
  /** For one turn: references hold no longer. `own` takes what its user has changed since the last one. */
  return (taskId: string, own?: Map<string, string>) => {
    let kept = (tasks.get(taskId) ?? []).map((one): Kept => ({ ...one, ref: undefined }))
    const known = new Map<string, unknown>()

    function finderIn({ nodes, openedAt }: PageView, here: Kept[]) {
      const fields = nodes.filter(({ ref }) => ref)
      const named = (name: string) => fields.filter((node) => plain(node.name) === name)
      const shared = here.filter(({ name, place }) => named(name)[place])
      const isSame = shared.length > here.length * MOSTLY_SAME
      return {
        placeOf: (node: PageNode) => named(plain(node.name)).indexOf(node),
        /** Which of those that are called so. */
        among: (node: PageNode, name: string) => {
          const namesakes = named(plain(node.name))
          return nameAmong(name, namesakes.indexOf(node), namesakes.length)
        },
        find: ({ ref, name, place, openedAt: at }: Kept) =>
          fields.find((node) => ref !== undefined && at === openedAt && node.ref === ref) ??
          (isSame ? named(name)[place] : undefined),
      }
    }

    /** What differs from what was filled in; told once. `hasPressed`: the agent, since the last time. */
    return function lookAt(view: PageView, given: Given, hasPressed = false): string {
      const { openedAt } = view
      const address = view.url.replace(/[?#].*$/, '')
      // Of another page, or another tab, this one says nothing.
      const others = kept.filter((one) => one.openedAt !== openedAt && one.address !== address)
      // A form that was opened anew begins with what its site has saved.
      const here = kept.filter(
        (one) => !others.includes(one) && (one.ref !== undefined || one.openedAt === openedAt),
      )
      const { find, placeOf, among } = finderIn(view, here)
      const changes = { old: [] as string[], own: [] as string[] }
      const words = view.nodes.map(({ ref, name }) => (ref ? '' : name)).join('\n')
      const pairs = here.flatMap((one) => {
        const node = find(one)
        // What the agent has just filled in otherwise, nobody else has changed.
        const isSame = known.get(node?.ref ?? '') === given.get(node?.ref ?? '')
        return node && isSame ? [{ one, node, now: heldBy(node) }] : []
      })
      const emptied = pairs.filter(({ one, now }) => now === '' && one.seen !== '')
      const isEntry =
        emptied.length > Math.max(1, pairs.length * MOST_EMPTIED) ||
        emptied.some(({ one }) => one.value.length > 1 && words.includes(one.value))
      const still = pairs.flatMap(({ one, node, now }) => {
        if (now === '' && isEntry) return []
        // What was open a site may have filled in by itself.
        const isOpen = one.value === '' && !own
        const isOther = !isOpen && !saysSame(one.value, now) && !saysSame(one.seen, now)
        if (isOther && one.ref) changes.own.push(tell(one, now))
        else if (isOther) {
          changes.old.push(tell({ ...one, name: among(node, one.name) }, now))
          if (!CHOICES.test(node.role)) own?.set(among(node, fieldName(node)), now)
        }
        return [{ ...one, openedAt, ref: node.ref, seen: now }]
      })
      kept = [...others, ...still]
      for (const [ref, one] of given) {
        if (known.get(ref) === one) continue
        known.set(ref, one)
        const node = view.nodes.find((other) => other.ref === ref)
        if (!node) continue
        const now = heldBy(node)
        const place = placeOf(node)
        const isOther = !saysSame(now, one.shown) && !bare(one.shown).includes(bare(now))
        const isWrong = TYPED.test(node.role) && now !== '' && isOther
        const value = isWrong ? one.shown : now
        const field = { ref, openedAt, address, name: plain(node.name), place, value, seen: now }
        if (isWrong) changes.own.push(tell(field, now))
        kept.push(field)
      }
      tasks.set(taskId, kept)
      return [
        told(changes.own, hasPressed ? 'pressed' : 'now'),
        told(changes.old, own ? 'byHand' : 'before'),
      ]
        .filter(Boolean)
        .join('\n\n')
    }
  }
}
export type KeptFields = ReturnType<ReturnType<typeof createKeptFields>>

/** The page is left, or given back, only once the agent knows what has been written over. */
export function onlyUnchanged(tools: AgentTools, findChanged: () => Promise<string>): AgentTools {
  const careful = (tool: AgentTool): AgentTool => ({
    ...tool,
    async run(input, callId) {
      const changed = await findChanged().catch(() => '')
      return changed ? { text: changed, isError: true } : tool.run(input, callId)
    },
  })
  return Object.fromEntries(Object.entries(tools).map(([name, tool]) => [name, careful(tool)]))
}

export const tellingChanges = (tool: AgentTool, findChanged: () => string): AgentTool => ({
  ...tool,
  async run(input, callId) {
    const outcome = await tool.run(input, callId)
    const changed = findChanged()
    return changed ? { ...outcome, text: `${changed}\n\n${outcome.text}` } : outcome
  },
})
