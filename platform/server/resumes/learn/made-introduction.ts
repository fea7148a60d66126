import type { Cell } from './made-line'
import type { Wish } from './made-wish'
import type { Maker } from './maker'
import { nations, parties } from './words/people'

interface Facts {
  cells: Record<'gender' | 'birth' | 'home' | 'live', Cell>
  phone: string
  email: string
}

type Told = [text: string, cell: Cell]

/** "我叫李明，男，2003年生，安徽合肥人，现居上海" */
function sentenceOf({ dice: { int, pick, shuffle } }: Maker, { cells }: Facts): Told[] {
  const { gender, birth, home, live } = cells
  const [nation, party] = [pick(nations), pick(parties)]
  const parts: Told[] = [
    [gender.text, gender],
    [birth.text + pick(['生', '出生', '']), birth],
    [pick(['', '', '籍贯', '老家', '生源地', '祖籍']) + home.text + pick(['人', '']), home],
    [pick(['现居', '住在', '现在在', '人在']) + live.text, live],
    [nation, { name: 'nation', text: nation }],
    [party, { name: 'party', text: party }],
  ]
  return shuffle(parts).slice(0, int(2, 6))
}

/** Puts down who somebody is in sentences, where some tell everything in one paragraph. */
export function putIntroduction(maker: Maker, facts: Facts, wish: Wish | null) {
  const { dice, name, sheet } = maker
  const { chance, pick } = dice
  const told = sentenceOf(maker, facts)
  const text = [pick(['我叫', '我是', '', '']) + name, ...told.map(([one]) => one)].join('，')
  const cells = [{ name: 'name', text: name }, ...told.map(([, cell]) => cell)]
  const phone = pick(['电话：', '联系电话：', '手机 ', '']) + facts.phone
  const email = pick(['邮箱：', '电子邮箱：', '', '✉ ']) + facts.email
  if (chance(0.65)) {
    sheet.put('person', 't', text + pick(['', '', '。']), cells)
    sheet.put('person', 't', phone)
    sheet.put('person', 't', email)
    return
  }
  const wished = wish
    ? [`${pick(['意向岗位：', '求职意向：', '应聘', '希望从事'])}${wish.post.text}`]
    : []
  const sentences = [text, phone + pick(['，', '；', '。']) + email, ...wished]
  sheet.put('person', 't', `${sentences.join('。')}。`, [...cells, ...(wish ? [wish.post] : [])])
}
