import { createCoined } from './coined'
import type { Dice } from './dice'
import { behind, type Item, named } from './items'
import type { Maker } from './maker'
import { papers, tongues } from './words/abilities'
import { english } from './words/english'
import { phrases, words } from './words/lists'
import * as tools from './words/tools'

/** "563", "（486 分）", "：7.0" */
export function testIn({ dice: { chance, int, pick }, isEnglish }: Maker): Item {
  if (isEnglish) {
    const [, name = '', score = ''] = /^(.*) ([\d.]+)$/.exec(pick(english.tests)) ?? []
    return name
      ? behind(named('test', name), ` ${score}`, { name: 'score', text: score })
      : named('test', 'CET-6')
  }
  const test = named('test', pick(tools.tests))
  if (chance(0.25)) return test
  const isSpoken = /普通话/.test(test.text)
  const number = /雅思|IELTS/.test(test.text)
    ? `${int(5, 8)}.${pick(['0', '5'])}`
    : `${int(80, 640)}`
  const isGraded = isSpoken || chance(0.12)
  const score = isGraded
    ? pick(tools.goodMarks)
    : number + (chance(0.35) ? pick(['分', ' 分']) : '')
  const [open, close] = pick([
    [' ', ''],
    [' ', ''],
    ['（', '）'],
    ['：', ''],
    ['', ''],
    ['(', ')'],
    ['\t', ''],
  ])
  const gap = open === '' && /\d$/.test(test.text) ? ' ' : open
  return behind(test, gap + score + close, { name: 'score', text: score })
}

export function tongueIn({ dice: { chance, pick }, isEnglish }: Maker): Item {
  const tongue = named('tongue', pick(isEnglish ? tools.englishTongues : tongues))
  if (chance(0.3)) return tongue
  const level = pick(isEnglish ? tools.englishFluency : tools.fluency)
  const [open, close] = isEnglish
    ? pick([
        [' (', ')'],
        [' – ', ''],
        [': ', ''],
      ])
    : pick([
        ['（', '）'],
        ['：', ''],
        [' ', ''],
        ['', ''],
      ])
  return behind(tongue, open + level + close, { name: 'level', text: level })
}

/** "英语（CET-6 563）" */
export function testedTongue(maker: Maker): Item {
  const [tongue, test] = [named('tongue', maker.dice.pick(tongues)), testIn(maker)]
  const [open, close] = maker.dice.pick([
    ['（', '）'],
    ['（', '）'],
    [' ', ''],
    ['：', ''],
    [' / ', ''],
  ])
  return {
    text: tongue.text + open + test.text.replaceAll('\t', ' ') + close,
    cells: [...tongue.cells, ...test.cells],
  }
}

const ENGLISH_PAPERS = phrases(
  'CFA Level I | CPA | First Aid Certificate | PMP | FRM Part I | ACCA (9 papers) | Series 7 | CFA Level II Candidate | AWS Certified Developer | Google Ads Certificate | Open Water Diver | Driving Licence',
)

/** "GCP 证书" and "CISP-PTE 认证" */
const coinedPaper = (dice: Dice): Item => {
  const { chance, pick } = dice
  const name = createCoined(dice).latin().toUpperCase()
  return named(
    'cert',
    name + (chance(0.7) ? pick([' 证书', '证书', ' 认证', '资格证', ' 证']) : ''),
  )
}

const MAKERS = words(
  '思科 红帽 微软 锐捷 新华三 甲骨文 西门子 达索 欧特克 深信服 中兴 阿里云 腾讯云',
)
/** "思科 CCNP" */
const vendorPaper = (dice: Dice): Item => {
  const name = createCoined(dice).latin()
  const gap = dice.pick([' ', ' ', ''])
  return named('cert', dice.pick(MAKERS) + gap + (dice.chance(0.7) ? name.toUpperCase() : name))
}

export const certificateIn = ({ dice, dice: { chance, pick }, isEnglish }: Maker): Item =>
  !isEnglish && chance(0.12)
    ? pick([coinedPaper, vendorPaper])(dice)
    : isEnglish
      ? named('cert', pick(ENGLISH_PAPERS))
      : named(
          'cert',
          pick(
            chance(0.75)
              ? tools.certificates
              : papers.filter((one) => !/级|四|六|雅|托|日|TEM|CET/.test(one)),
          ),
        )
