import type { CompanyTag } from '@/web/model/jobs/job-vocabulary'

/** None of them exists. */
export interface Employer {
  /** The name that people know; the registered one may be longer. */
  brand: string
  company: string
  /** In its addresses. */
  host: string
  industry: string
  tags: readonly CompanyTag[]
  cities: readonly string[]
  /** Categories of jobs that it offers more often than others. */
  needs: readonly string[]
}

interface Trade extends Pick<Employer, 'industry' | 'tags' | 'needs'> {
  suffix: string
  slug: string
}

const trades: Trade[] = [
  ['科技', 'tech', '互联网/软件', ['internet'], ['技术', '技术', '产品', '客服/运营']],
  ['智能', 'ai', '互联网/软件', ['ai_startup', 'unicorn'], ['技术', '技术', '产品']],
  ['银行', 'bank', '金融', ['soe', 'listed'], ['金融', '金融', '技术']],
  ['汽车', 'auto', '汽车', ['listed'], ['生产制造', '技术', '销售']],
  ['传媒', 'media', '传媒/文娱', ['internet'], ['直播/影视/传媒', '设计', '市场/公关/广告']],
  ['能源', 'energy', '能源', ['soe'], ['生产制造', '人力/财务/行政']],
  ['医疗', 'med', '医药/医疗', ['unicorn'], ['医疗健康', '医疗健康', '技术']],
  ['半导体', 'semi', '半导体/电子', ['foreign'], ['技术', '生产制造']],
  ['通信', 'telecom', '通信', ['soe', 'listed'], ['技术', '销售']],
  ['精工', 'works', '机械/制造', [], ['生产制造', '生产制造', '采购/贸易']],
  ['食品', 'food', '食品/农业', ['listed'], ['市场/公关/广告', '生产制造', '农/林/牧/渔']],
  ['商贸', 'trade', '消费/零售', ['foreign'], ['采购/贸易', '服务业', '销售']],
  ['物流', 'logistics', '交通/物流', [], ['供应链/物流', '供应链/物流', '客服/运营']],
  ['教育', 'edu', '教育/科研', [], ['教育培训', '教育培训', '其他']],
  ['咨询', 'advisory', '专业服务', ['foreign'], ['咨询/翻译/法律', '人力/财务/行政']],
  ['建设', 'build', '建筑/房地产', ['soe'], ['房地产/建筑', '房地产/建筑']],
  ['新材', 'materials', '化工/材料', ['listed'], ['生产制造', '医疗健康']],
  ['水务', 'water', '公共事业', ['soe'], ['生产制造', '人力/财务/行政']],
  ['文旅', 'travel', '消费/零售', [], ['旅游', '服务业', '设计']],
].map(([suffix, slug, industry, tags, needs]) => ({ suffix, slug, industry, tags, needs }) as Trade)

const names =
  `青禾 qinghe,云杉 yunshan,海棠 haitang,北辰 beichen,拾光 shiguang,远山 yuanshan,微澜 weilan,
赤竹 chizhu,岫云 xiuyun,砚池 yanchi,棹歌 zhaoge,沅芷 yuanzhi,霁川 jichuan,槿野 jinye,葭月 jiayue,聆溪 lingxi,
晴峦 qingluan,苇岸 weian,椿舟 chunzhou,澹川 danchuan,松烟 songyan,拂晓 fuxiao,鹭洲 luzhou,麦垄 mailong,
栖迟 qichi,长汀 changting,竹简 zhujian,暮山 mushan,汀兰 tinglan,鲸落 jingluo,雁字 yanzi,枕流 zhenliu,
潮白 chaobai,疏桐 shutong,篱落 liluo,半夏 banxia,空青 kongqing,风荷 fenghe,石渠 shiqu,渡口 dukou`
    .split(',')
    .map((entry) => entry.trim().split(' ') as [word: string, pinyin: string])

/** With their provinces, the busiest first. */
const provinceOf = {
  北京: '北京',
  上海: '上海',
  深圳: '广东',
  杭州: '浙江',
  广州: '广东',
  成都: '四川',
  南京: '江苏',
  武汉: '湖北',
  苏州: '江苏',
  西安: '陕西',
  长沙: '湖南',
  合肥: '安徽',
  重庆: '重庆',
  天津: '天津',
  青岛: '山东',
  厦门: '福建',
  宁波: '浙江',
  无锡: '江苏',
  郑州: '河南',
  香港: '香港',
} satisfies Record<string, string>

export const provinceOfCity: Readonly<Record<string, string>> = provinceOf
const cities = Object.keys(provinceOf)

/** The first employers, with which the sample account has dealings, are settled in these cities. */
const knownHomes = [
  ['杭州', '上海'],
  ['北京', '深圳'],
  ['上海', '南京', '成都'],
  ['合肥', '上海'],
  ['北京', '长沙'],
  ['西安', '武汉'],
  ['苏州'],
  ['无锡', '上海'],
]

const EMPLOYERS = 260

function employerAt(place: number): Employer {
  const round = Math.floor(place / names.length)
  const [word, pinyin] = names[place % names.length]!
  const { suffix, slug, ...trade } = trades[(place + round * 3) % trades.length]!
  // Squares crowd the employers into the first, the busiest cities.
  const home = (step: number) =>
    cities[Math.floor((((place * 37 + step * 53) % 100) / 100) ** 2 * cities.length)]!
  const homes = knownHomes[place] ?? [...new Set([home(0), home(1), home(2)])]
  const brand = word + suffix
  const isRegistered = place >= knownHomes.length && place % 3 === 0
  const company = isRegistered ? `${homes[0]}${brand}有限公司` : brand
  return { ...trade, brand, company, host: `${pinyin}-${slug}`, cities: homes }
}

export const employers: readonly Employer[] = Array.from({ length: EMPLOYERS }, (_, place) =>
  employerAt(place),
)
