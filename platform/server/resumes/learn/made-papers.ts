import type { Maker } from './maker'
import { english } from './words/english'
import { phrases, words } from './words/lists'
import { surnames } from './words/people'
import { journals, projectSubjects } from './words/projects'
import { schoolStarts } from './words/schools'

const STUDIES = words(
  '的影响因素研究 方法综述 机理分析 实证研究 识别方法 性能试验 评价 的现状与对策 设计与实现 模型 优化 探析 新思路 应用 装置 系统 及其应用 的思考 效果观察 制备',
)
const ENGLISH_JOURNALS = phrases(
  'Journal of Applied Science | Plant Science | IEEE Access | Sensors',
)

function titleIn({ dice: { pick }, isEnglish }: Maker): string {
  if (!isEnglish) return pick(projectSubjects) + pick(STUDIES)
  const start = pick([
    'A Study of ',
    '',
    'Genome-wide Analysis of ',
    'Deep Learning for ',
    'On ',
    'Effects of Light on ',
  ])
  return start + pick(english.projects) + pick(['', ' in China', ': A Review', ' under Noise'])
}

function authorsIn({ dice: { pick }, isEnglish, name }: Maker): string {
  if (isEnglish) return `${name}, ${pick(english.names)} ${pick(english.family)}`
  const other = pick(surnames) + pick(words('某 某某 小明 教授')) + pick(['', '*'])
  return name + pick(['，', ', ', ',', '、']) + other
}

function journalIn({ dice: { chance, pick }, isEnglish }: Maker): string {
  if (isEnglish) return pick(ENGLISH_JOURNALS)
  return chance(0.5) ? pick(journals) : pick(schoolStarts) + pick(words('学报 科学 研究 工程 技术'))
}

const PATENTS = words('发明专利 实用新型专利 软件著作权 外观设计专利')

export function putPapers(maker: Maker, isItem: boolean) {
  const { int, pick } = maker.dice
  for (let left = int(1, 3); left > 0; left--) {
    const [title, authors, journal] = [titleIn(maker), authorsIn(maker), journalIn(maker)]
    const year = int(2018, 2025)
    const place = `${year}, ${int(3, 60)}(${int(1, 12)}): ${int(10, 90)}-${int(91, 180)}`
    const number = `ZL20${int(18, 25)}2${int(1000000, 9999999)}.${int(1, 9)}`
    const rank = pick(['第一作者，', '论文：', `在《${journal}》发表`])
    const state = pick(['已授权', '受理中', '第二发明人'])
    const text = pick([
      `${authors}. ${title}[J]. ${journal}, ${place}.`,
      `${authors}. ${title}. ${journal}, ${place}.${pick(['', ' (SCI)', '（北大核心）'])}`,
      `《${title}》，《${journal}》，${year}年第${int(1, 12)}期，第一作者`,
      `${rank}《${title}》${pick(['', `，${year}年`])}`,
      `${title}\t${journal}\t${year}`,
      `${title}，${pick(PATENTS)}，${number}`,
      `${pick(PATENTS)}：${title}（${state}）`,
    ])
    maker.sheet.putText('paper', text, [{ name: 'title', text: title }], isItem ? { isItem } : {})
  }
}
