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
  if (/TOPIK|HSK|JLPT|日语|韩语/.test(test.text) && !/\d/.test(test.text)) {
    const level = `${pick(['', 'N'])}${int(1, 6)}${pick(['级', ' 级', ''])}`
    return behind(test, ` ${level}`, { name: 'score', text: level })
  }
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
    ['，', ''],
    [' - ', ''],
    ['成绩', ''],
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

export const MAKERS = words(
  '思科 红帽 微软 锐捷 新华三 甲骨文 西门子 达索 欧特克 深信服 中兴 阿里云 腾讯云',
)
/** "思科 CCNP" */
const vendorPaper = (dice: Dice): Item => {
  const name = createCoined(dice).latin()
  const gap = dice.pick([' ', ' ', ''])
  return named('cert', dice.pick(MAKERS) + gap + (dice.chance(0.7) ? name.toUpperCase() : name))
}

const TRADES = words(
  '运动员 裁判员 教练员 社会体育指导员 救护员 救生员 保育师 育婴员 养老护理员 家庭教育指导师 茶艺师 评茶员 品酒师 咖啡师 调饮师 面点师 烹调师 营养师 化妆师 摄影师 调律师 录音师 灯光师 讲解员 导游 报关员 跟单员 物流师 采购师 仓储管理员 营销师 互联网营销师 电子商务师 理财规划师 精算师 经济师 统计师 造价工程师 监理工程师 建造师 测量员 资料员 质检员 安全员 安全工程师 消防工程师 电工 焊工 钳工 铣工 装配钳工 制冷工 起重工 叉车司机 工程师 助理工程师 化工工程师 数据分析师 网络工程师 软件设计师 系统架构师 程序员 动画师 室内设计师 花艺师 园林绿化工 植保员 兽医 渔业技术员 检验员 计量员 档案员 秘书 速录师 手语翻译 心理咨询师 社会工作师 公证员 专利代理师 人力资源管理师 劳动关系协调员 培训师 普通话测试员 教师 辅导员',
)
const GRADES = words(
  '（三级） （四级） （高级） （中级） （初级） （国家级） （助理） 四级 三级 二级 初级 （A类） （技师）',
)
const PROOFS = words(
  '证 证书 资格证 资格证书 职业资格证 上岗证 执业证 职业技能等级证书 培训合格证 从业资格',
)

/** "国家二级运动员", "评茶员（三级）" and "园林绿化工资格证" */
function tradePaper({ chance, pick }: Dice): Item {
  const before = chance(0.3)
    ? pick(words('国家一级 国家二级 国家三级 高级 中级 初级 注册 全国 助理'))
    : ''
  const proof = before && chance(0.5) ? '' : pick(chance(0.5) ? GRADES : PROOFS)
  return named('cert', before + pick(TRADES) + proof)
}

export const certificateIn = ({ dice, dice: { chance, pick }, isEnglish }: Maker): Item =>
  !isEnglish && chance(0.35)
    ? pick([coinedPaper, vendorPaper, tradePaper, tradePaper, tradePaper])(dice)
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
