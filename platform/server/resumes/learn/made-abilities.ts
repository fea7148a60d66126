import type { Topic } from '@/platform/server/resumes/naming/name-lines'
import { createCoined } from './coined'
import { behind, type Item, named, unnamed } from './items'
import { awardIn } from './made-awards'
import { certificateIn, MAKERS, testedTongue, testIn, tongueIn } from './made-tests'
import type { Maker } from './maker'
import { skills } from './words/abilities'
import { english } from './words/english'
import { phrases, words } from './words/lists'
import { doings, matters, packages, uses } from './words/practice'
import { things } from './words/projects'
import * as tools from './words/tools'

/** What stands before each line of a list. */
export type Bullet = (at: number) => string

const SEPARATORS = [
  '、',
  '、',
  '、',
  '，',
  '；',
  '/',
  ',',
  ' / ',
  ' | ',
  ' · ',
  ' ',
  '  ',
  '\t',
  ', ',
  '｜',
  ' • ',
  ' + ',
  '；',
  ' - ',
]

const separatorFor = ({ dice: { pick }, isEnglish }: Maker) =>
  pick(isEnglish ? [', ', ', ', ' · ', ' | ', '; ', ' / '] : SEPARATORS)

const joinItems = (items: Item[], separator: string): Item => ({
  text: items.map(({ text }) => text).join(separator),
  cells: items.flatMap(({ cells }) => cells),
})

const isLatin = (text: string) => !/\p{Script=Han}/u.test(text)

function skillIn({ dice, isEnglish }: Maker): Item {
  const { chance, pick } = dice
  if (chance(0.15)) return named('skill', createCoined(dice).latin())
  if (chance(isEnglish ? 0.2 : 0.14)) {
    return named('skill', pick(isEnglish ? packages.filter(isLatin) : packages))
  }
  if (isEnglish)
    return named('skill', pick(chance(0.5) ? english.skills : tools.software.filter(isLatin)))
  // "Python 爬虫" is one thing, and so is "运动评估".
  if (chance(0.07)) return named('skill', pick(skills) + pick([' ', '', ' ']) + pick(uses))
  if (chance(0.03)) return named('skill', pick(MAKERS) + pick(['', ' ']) + pick(english.skills))
  if (chance(0.25)) return named('skill', pick(matters) + pick(doings))
  if (chance(0.05)) {
    const parts = dice.some([...skills, ...tools.techniques], dice.int(1, 3)).join('、')
    return named('skill', `${pick(skills)}（${parts}）`)
  }
  return named(
    'skill',
    pick(chance(0.45) ? skills : chance(0.6) ? tools.software : tools.techniques),
  )
}

const RATED = [
  [' ', ''],
  ['：', ''],
  ['（', '）'],
  ['\t', ''],
  [' - ', ''],
] as const

/** "精通 Python、SQL，能独立完成报表" */
function toldSkills(maker: Maker): Item {
  const { chance, int, pick } = maker.dice
  const verb = pick(
    words(
      '会 能用 常用 学过 用过 在学 自学 可用 熟练使用 熟练掌握 熟悉 掌握 精通 了解 能够使用 能熟练运用 会使用 会用 擅长 具备 熟练操作 基本掌握',
    ),
  )
  const own = Array.from({ length: int(1, 5) }, () => skillIn(maker))
  const list = joinItems(own, pick(['、', '、', '，', ' / ', '和']))
  const kind = chance(0.35)
    ? pick(
        words(
          '等软件 等办公软件 等工具 等 等常用设计软件 等技能 及相关操作 及常规实验技术 与文献检索 及其插件 等数据库',
        ),
      )
    : ''
  const more = chance(0.3)
    ? `，${pick(words('能独立完成 可以完成 用于 有 了解'))}${pick(things)}`
    : ''
  return {
    text: verb + pick(['', ' ']) + list.text + kind + more + pick(['', '。', '；', '']),
    cells: [unnamed(verb), ...list.cells],
  }
}

/** "能独立完成管线排布" says something as a whole. */
function toldWhole({ dice: { pick } }: Maker): Item {
  const text =
    pick(words('能独立完成 可独立处理 具备 有较强的 熟悉 善于')) +
    pick(things) +
    pick(['', '', '能力', '的流程'])
  return named('skill', text)
}

/** "持有 C1 驾照，已通过英语六级" */
function toldPapers(maker: Maker): Item {
  const { int, pick } = maker.dice
  const verb = maker.isEnglish
    ? pick(['Passed', 'Holder of', 'Completed', 'Cleared'])
    : pick(words('持 持有 已取得 已获 通过 考取 取得 具有 拥有 已考过 拿到'))
  const own = Array.from({ length: int(1, 3) }, () => pick([certificateIn, testIn])(maker))
  const list = joinItems(own, pick(['、', '、', '，', '和']))
  return {
    text: verb + (maker.isEnglish ? ' ' : pick(['', ' '])) + list.text + pick(['', '', '；', '']),
    cells: [unnamed(verb), ...list.cells],
  }
}

function labelled(maker: Maker, labels: string[], item: Item): Item {
  const { chance, pick } = maker.dice
  const other = !maker.isEnglish && chance(0.15) ? pick(['与', '和', '及', '/']) + pick(labels) : ''
  const label = pick(labels) + other
  const mark = maker.isEnglish ? ': ' : pick(['：', '：', '：', ': ', '\t', ' | '])
  return { text: label + mark + item.text, cells: [unnamed(label), ...item.cells] }
}

const ENGLISH_LABELS = phrases(
  'Programming | Software | Tools | Technical | Computer | Design | Analytics | Other',
)
const ENGLISH_LANGUAGES = ['Languages', 'Language', 'Spoken languages']

/** Wherever skills are told, papers and tongues may be told, too. */
function anyItem(maker: Maker, topic: Topic): Item {
  const { chance, pick } = maker.dice
  const strange = chance(0.12)
  if (chance(0.03)) return named('award', awardIn(maker))
  const own = topic === 'skill' ? [skillIn] : [testIn, certificateIn, certificateIn]
  const other = topic === 'skill' ? [testIn, certificateIn, tongueIn] : [skillIn, tongueIn]
  return pick(strange ? other : own)(maker)
}

const several = (count: number, make: () => Item) => Array.from({ length: count }, make)

function lineIn(maker: Maker, topic: Topic, separator: string): Item {
  const { dice, isEnglish } = maker
  const { chance, int } = dice
  const isSkill = topic === 'skill'
  if (isSkill && !isEnglish && chance(0.3)) return toldSkills(maker)
  if (isSkill && !isEnglish && chance(0.06)) return toldWhole(maker)
  if (chance(isSkill ? 0.06 : 0.15)) return toldPapers(maker)
  if (chance(isSkill ? 0.22 : 0.1)) {
    const all = several(int(1, 3), () =>
      chance(0.25) && !isEnglish ? testedTongue(maker) : tongueIn(maker),
    )
    const list = joinItems(all, separator)
    return chance(0.6)
      ? labelled(maker, isEnglish ? ENGLISH_LANGUAGES : words('语言 外语 语言能力'), list)
      : list
  }
  const list = joinItems(
    several(int(1, isSkill ? 6 : 4), () => anyItem(maker, topic)),
    separator,
  )
  const labels = isEnglish ? ENGLISH_LABELS : isSkill ? tools.kindsOfSkills : tools.kindsOfPapers
  return chance(0.55) ? labelled(maker, labels, list) : list
}

/** Skills with how well they are known, one on each line or several beside each other. */
function putRated(maker: Maker) {
  const { dice, sheet } = maker
  const { chance, int, pick } = dice
  const [open, close] = pick(RATED)
  const perLine = pick([1, 1, 1, 2, 3])
  const all = several(int(3, 8), () => {
    const one = skillIn(maker)
    const level = pick(tools.mastery)
    return chance(0.85) ? behind(one, open + level + close, { name: 'level', text: level }) : one
  })
  for (let at = 0; at < all.length; at += perLine) {
    const row = joinItems(all.slice(at, at + perLine), pick(['\t', ' | ']))
    sheet.put('skill', 't', row.text, row.cells)
  }
}

/** What somebody can do, or which papers they hold. */
export function putAbilities(maker: Maker, topic: 'skill' | 'cert', bullet: Bullet) {
  const { dice, dates, isEnglish, sheet } = maker
  const { chance, int, pick } = dice
  const separator = separatorFor(maker)
  const one = () => anyItem(maker, topic)
  const ways = {
    /** "Keil Multisim Altium" */
    plain() {
      const all = several(int(2, 7), one).filter(({ text }) => !/\s/.test(text))
      const { text, cells } = joinItems(all, pick([' ', ' ', '  ']))
      if (text) sheet.putText(topic, text, cells)
    },
    /** "Maya、Nuke；雅思 7.0；健康证" */
    groups() {
      const group = () => {
        if (!isEnglish && chance(0.25)) {
          const told = pick([toldSkills, toldPapers])(maker)
          return { ...told, text: told.text.replace(/[。；]$/, '') }
        }
        return joinItems(several(pick([1, 1, 2, 4]), one), pick(['、', '、', '，']))
      }
      const { text, cells } = joinItems(several(int(2, 4), group), '；')
      sheet.putText(topic, text + pick(['', '', '。']), cells)
    },
    list() {
      const { text, cells } = joinItems(several(int(2, 9), one), separator)
      sheet.putText(topic, text, cells)
    },
    /** As tags, which stand by themselves or in rows. */
    tags() {
      const perLine = pick([1, 1, 1, 2, 3, 4])
      const all = several(int(2, 9), one)
      for (let at = 0; at < all.length; at += perLine) {
        const row = joinItems(all.slice(at, at + perLine), pick(['\t', '\t', ' ']))
        sheet.put(topic, 't', (perLine === 1 ? bullet(at) : '') + row.text, row.cells)
      }
    },
    lines() {
      for (let left = int(1, 5), at = 0; left > 0; left--, at++) {
        const line = lineIn(maker, topic, separator)
        sheet.putText(topic, bullet(at) + line.text, line.cells)
      }
    },
    dated() {
      const isFirst = chance(0.5)
      const gap = pick(['\t', ' ', ' '])
      for (let left = int(1, 6), at = 0; left > 0; left--, at++) {
        const [{ text, cells }, date] = [one(), { name: 'date', text: dates.day() }]
        const whole = isFirst ? date.text + gap + text : text + gap + date.text
        sheet.putText(topic, bullet(at) + whole, isFirst ? [date, ...cells] : [...cells, date])
      }
    },
  }
  if (topic === 'skill' && !isEnglish && chance(0.15)) putRated(maker)
  else if (topic === 'cert' && chance(0.2)) ways.dated()
  else if (chance(0.12)) ways[isEnglish ? 'list' : pick(['plain', 'groups'] as const)]()
  else ways[pick(['list', 'list', 'tags', 'lines', 'lines', 'lines'] as const)]()
}
