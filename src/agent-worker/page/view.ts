import { z } from 'zod'
import { pageTexts } from '@/web/model/agents/model-texts'

export const PageNode = z.object({
  /** On what the agent can act on; it stays with the element as long as the page has it. */
  ref: z.string().optional(),
  /** Texts of one paragraph share a block. */
  block: z.number().optional(),
  role: z.string(),
  name: z.string(),
  value: z.string().default(''),
  states: z.array(z.string()).default([]),
  options: z.array(z.string()).optional(),
  /** Of chosen files: what tells them from others of the same names. */
  content: z.string().optional(),
  /** Of a chosen file that its site gets by a button of its own: whether that is still to be pressed. */
  isWaiting: z.boolean().optional(),
  /** Between the user and the site: nobody else reads it. */
  isSecret: z.boolean().optional(),
  /** Of what is ticked or pressed: those of one number stand together, or answer the same question. */
  set: z.number().optional(),
  question: z.string().optional(),
  /** The page itself takes it for one of several answers. */
  isOneOfMany: z.boolean().optional(),
  /** Of a switch that is only painted. */
  isSwitchedOn: z.boolean().optional(),
  /** Of a text: said to what stands before it. */
  isAside: z.boolean().optional(),
  /** Of what belongs to an entry that the form holds and shows in words. */
  entry: z.object({ id: z.number(), title: z.string(), text: z.string() }).optional(),
})
export type PageNode = z.infer<typeof PageNode>

export const PageView = z.object({
  url: z.string(),
  title: z.string(),
  /** When its document was opened: the same references mean other elements in the next one. */
  openedAt: z.number(),
  /** Another page has opened it in a window of its own. */
  isWindow: z.boolean().optional(),
  isReady: z.boolean(),
  /** Its own first scripts have run. */
  isDrawn: z.boolean(),
  nodes: z.array(PageNode),
  /** What it says on what was pressed then. */
  pressed: z.string().optional(),
  /** Whether something was filled in there by then. */
  isForm: z.boolean().optional(),
})
export type PageView = z.infer<typeof PageView>

/** A whole sentence says something, also where it answers to clicks. */
const isSaid = ({ ref, role, name }: PageNode) =>
  !ref || (role === 'clickable' && /[，。！]/.test(name))

/** What a page says beside its controls. */
export const textsOf = ({ title, nodes }: PageView): string[] => [
  title,
  ...nodes.flatMap((node) => (isSaid(node) ? node.name : [])),
]

const SHORTEST_NEWS = 4
/** More of them are the next part of a form. */
const MOST_NEWS = 6
/** Of a clock or a count. */
const withoutNumbers = (text: string) => text.replaceAll(/\d+/g, '')

/** What a page has come to say. */
export function newsIn(before: PageView, now: PageView): string[] {
  const known = new Set(textsOf(before).map(withoutNumbers))
  const news = new Set(textsOf(now).filter((text) => !known.has(withoutNumbers(text))))
  const told = [...news].filter((text) => text.length >= SHORTEST_NEWS)
  return told.length > MOST_NEWS ? [] : told
}

const MOST_OPTIONS = 40
const MOST_LINES = 900
const LONGEST_LINE = 1200

function controlLine({ ref, role, name, value, states, options = [] }: PageNode): string {
  const offered = options.slice(0, MOST_OPTIONS).join('、')
  const rest = options.length > MOST_OPTIONS ? ` 等 ${options.length} 项` : ''
  const parts = [
    `[${ref}] ${role}`,
    name && JSON.stringify(name),
    value && `= ${JSON.stringify(value)}`,
    states.length > 0 && `(${states.join(', ')})`,
    offered && `${pageTexts.options}${offered}${rest}`,
  ]
  return parts.filter(Boolean).join(' ').slice(0, LONGEST_LINE)
}

/** Texts of one paragraph read as one. */
function joined(nodes: PageNode[]): PageNode[] {
  const lines: PageNode[] = []
  for (const node of nodes) {
    const last = lines.at(-1)
    if (last && !last.ref && !node.ref && last.block === node.block) {
      lines[lines.length - 1] = { ...last, name: `${last.name} ${node.name}` }
    } else lines.push(node)
  }
  return lines
}

/** One line per control or text; texts that only repeat a control's name or value are left out. */
function pageLines({ nodes }: PageView): string[] {
  const lines: string[] = []
  const all = joined(nodes)
  for (const [at, node] of all.entries()) {
    if (node.ref) lines.push(controlLine(node))
    else {
      const near = all.slice(Math.max(0, at - 2), at + 3).filter(({ ref }) => ref)
      const isRepeated = near.some(({ name, value }) => name === node.name || value === node.name)
      if (!isRepeated) lines.push(`- ${node.name.slice(0, LONGEST_LINE)}`)
    }
  }
  return lines
}

const head = ({ url, title }: PageView) => [`${pageTexts.url}${url}`, `${pageTexts.title}${title}`]

/** The whole page, or the part of it that begins behind a control. */
export function describePage(view: PageView, after?: string): string {
  const lines = pageLines(view)
  const start = after ? lines.findIndex((line) => line.startsWith(`[${after}] `)) + 1 : 0
  const shown = lines.slice(start, start + MOST_LINES)
  const last = shown.findLast((line) => line.startsWith('['))
  const isCut = start + MOST_LINES < lines.length
  const rest = isCut
    ? [`（页面较长，用 observe 的 after=${/\d+/.exec(last ?? '')?.[0]} 继续）`]
    : []
  return [...head(view), ...shown, ...rest].join('\n')
}

/** Above this part of changed lines the whole page says more. */
const MOSTLY_NEW = 0.6

/** What is different since the last look; all of it when little is as it was. */
export function describeChanges(before: PageView | undefined, now: PageView): string {
  if (before && !before.isWindow && now.isWindow) {
    return `网页打开了新窗口，现在显示的是它：\n${describePage(now)}`
  }
  if (before?.isWindow && !now.isWindow)
    return `新窗口已关闭，回到原来的网页：\n${describePage(now)}`
  if (!before || before.url !== now.url) return describePage(now)
  const [old, lines] = [new Set(pageLines(before)), pageLines(now)]
  const added = lines.filter((line) => !old.has(line))
  if (added.length > 12 && added.length > lines.length * MOSTLY_NEW) return describePage(now)
  const refs = new Set(now.nodes.map(({ ref }) => ref))
  const gone = before.nodes.filter(({ ref }) => ref && !refs.has(ref))
  const names = gone.map(({ ref, name }) => `[${ref}] ${name}`).join('、')
  if (added.length === 0 && !names) return '网页其余部分没有变化'
  return [pageTexts.changes, ...added, names && `${pageTexts.gone}${names.slice(0, LONGEST_LINE)}`]
    .filter(Boolean)
    .join('\n')
}
