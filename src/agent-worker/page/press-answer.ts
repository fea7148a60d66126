import { isField } from '@/src/agent-worker/form-answers'
import { stillThere } from '@/web/model/agents/model-texts'
import { isComplaint, isGoodNews } from './complaints'
import type { PageNode, PageView } from './view'

/** What can be pressed to go on; choices answer a question. */
const PRESSED = /^(button|clickable|link)$/
const SPEAKS = /\p{L}{2}/u
const LONGEST = 80
/** Units and the like may stand between a field and what is said of it. */
const SHORT = 6
/** A page that has this much to say is another one. */
const MOST_SAID = 30

interface Saying {
  text: string
  /** The control that it stands right behind. */
  field?: PageNode
}

const fieldsOn = ({ nodes }: PageView) => nodes.filter((node) => node.ref && isField(node))

/** A press that leads on brings other fields, though some may stay. */
export function isStill(before: PageView, now: PageView): boolean {
  const [old, names] = [before, now].map((view) => fieldsOn(view).map(({ name }) => name))
  return names!.length > 0 && names!.every((name) => old!.includes(name))
}

/** Of a clock or a count. */
const withoutNumbers = (text: string) => text.replaceAll(/\d+/g, '')

function sayingsOn({ nodes }: PageView): Saying[] {
  const captions = nodes.flatMap(({ ref, name, question = '' }) => (ref ? [name, question] : []))
  const sayings: Saying[] = []
  let field: PageNode | undefined
  for (const node of nodes) {
    const { ref, name: text } = node
    if (ref) field = node
    else if (SPEAKS.test(text) && text.length <= LONGEST && !isGoodNews(text)) {
      const isCaption = captions.some((caption) => caption.includes(text))
      if (!isCaption) sayings.push({ text, ...(field && { field }) })
      if (text.length > SHORT || isCaption) field = undefined
    }
  }
  return sayings
}

/** A list shows its entries: what stood in fields at a press, and no word more. */
function repeats({ text }: Saying, written: Set<string>): boolean {
  const rest = [...written]
    .toSorted((one, other) => other.length - one.length)
    .reduce((left, value) => left.replaceAll(value, ' '), text)
  return rest !== text && !SPEAKS.test(rest)
}

/** A button may be called otherwise once it was pressed. */
const keyOf = ({ text, field }: Saying) =>
  `${field && isField(field) ? field.name : ''} ${withoutNumbers(text)}`

/** What a site says to a press that has led no further: it may stand anywhere on a long page, and for long. */
export function createPressAnswer() {
  /** This part of the form as it was seen first: what a field was refused for may stand there before the press. */
  let first: PageView | undefined
  let pressed: { name: string; page: PageView } | undefined
  const written = new Set<string>()
  let passing = ''

  function saidOn(now: PageView): Saying[] {
    // A part that has closed is told in texts, under the same captions.
    const captions = new Set(
      pressed?.page.nodes.map(({ ref, name, question }) => ref && (question ?? name)),
    )
    const sayings = sayingsOn(now).filter(
      (one) => !repeats(one, written) && !captions.has(one.text),
    )
    const known = new Set(first && sayingsOn(first).map(keyOf))
    const news = sayings.filter((one) => !known.has(keyOf(one)))
    if (passing && !news.some(({ text }) => text.includes(passing))) news.push({ text: passing })
    // What was wrong before, and is so still, is no news.
    const standing = sayings.filter(
      ({ text, field }) => field && isField(field) && isComplaint({ text, isOver: false }),
    )
    return news.length > 0 ? news : standing
  }

  return {
    /** Before the agent does something: only what it has pressed last is answered. */
    note(page: PageView | undefined, ref: string | undefined) {
      const node = page?.nodes.find((one) => one.ref === ref)
      const isButton = node && PRESSED.test(node.role) && !node.isOneOfMany
      pressed = page && isButton ? { name: node.name, page } : undefined
      for (const { value } of pressed ? fieldsOn(pressed.page) : []) if (value) written.add(value)
      passing = ''
    },
    /** Gone from the page before anybody looks there again. */
    noteSaid(text: string) {
      passing = isGoodNews(text) ? '' : text
    },
    get passing() {
      return passing
    },
    tell(now: PageView): string {
      if (!first || !isStill(first, now)) first = now
      if (!pressed || !isStill(pressed.page, now)) return ''
      const said = saidOn(now)
      const lines = said.map(({ text, field }) => `- ${field ? `[${field.ref}] ` : ''}${text}`)
      const told = said.length > 0 && said.length <= MOST_SAID ? lines : []
      return ['', stillThere(pressed.name), ...told].join('\n')
    },
  }
}
