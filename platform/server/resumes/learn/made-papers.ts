import type { Maker } from './maker'
import { english, englishParts } from './words/english'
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

const TOOLS = phrases(
  ' Landsat 8 | LSTM | 改进 YOLOv5 | Apriori | CiteSpace | 多源 POI | GIS | PLS-SEM | Meta 分析 | BP 神经网络 | TRIZ | PMC 指数 | SOLO 分类 | 5G | 扎根理论 | CFD | Kinect',
)
const JOURNAL_STARTS = phrases(
  'Journal of | IEEE Transactions on | International Journal of | Advances in | Frontiers in | Annals of | Applied | Proceedings of the Conference on | ACM Transactions on | Chinese Journal of | Letters in',
)

function titleIn({ dice: { chance, pick }, isEnglish }: Maker): string {
  if (!isEnglish) {
    const tool = chance(0.25)
      ? pick(['基于', '融合', '利用', '面向', '一种']) +
        pick(TOOLS) +
        pick(['的', '数据的', '模型的', ''])
      : ''
    return tool + pick(projectSubjects) + pick(STUDIES)
  }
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

/** "Chen L.X., Wu Q., Sun T." */
function shortAuthors({ int, pick }: Maker['dice']): string {
  const letter = () => pick(Array.from('ABCDFGHJLMQRSTWXYZ'))
  const one = () => `${pick(english.family)} ${letter()}.${pick(['', `${letter()}.`])}`
  return Array.from({ length: int(1, 4) }, one).join(', ') + pick(['', ', et al.'])
}

function authorsIn({ dice, isEnglish, name }: Maker): string {
  const { chance, pick } = dice
  if (chance(isEnglish ? 0.4 : 0.1)) return shortAuthors(dice)
  if (isEnglish) return `${name}, ${pick(english.names)} ${pick(english.family)}`
  const other = pick(surnames) + pick(words('某 某某 小明 教授')) + pick(['', '*'])
  return name + pick(['，', ', ', ',', '、']) + other
}

function journalIn({ dice: { chance, pick }, isEnglish }: Maker): string {
  if (isEnglish || chance(0.15)) {
    return chance(0.3)
      ? pick(ENGLISH_JOURNALS)
      : `${pick(JOURNAL_STARTS)} ${pick(englishParts.majors)}`
  }
  return chance(0.5) ? pick(journals) : pick(schoolStarts) + pick(words('学报 科学 研究 工程 技术'))
}

const RANKS = words('第一作者 第二作者（导师一作） 独立作者 通讯作者 共同第一作者 学生一作')
const LABELS = words('论文 专利 软著 期刊 会议 发表 著作 在投 译著')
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
      `${authors}，${title}，${state}`,
      `${authors}, ${year}. ${title}. ${journal}, ${int(3, 600)}: ${int(10, 9000)}.`,
      `${authors}：《${title}》，载《${journal}》${year}年第${int(1, 12)}期`,
      `《${title}》，《${journal}》${year} 年第 ${int(1, 12)} 期，${pick(RANKS)}`,
      `${pick(LABELS)}\t${title}，《${journal}》，${year}`,
      `${pick(LABELS)}\t${title}${pick(['（受理）', '（已授权）', '', '（实审）', '，已录用'])}`,
      `${title}（${journal}，${year}${pick(['', '，一作', '，SCI 二区', '，共同一作'])}）`,
    ])
    maker.sheet.putText('paper', text, [{ name: 'title', text: title }], isItem ? { isItem } : {})
  }
}
