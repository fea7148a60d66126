import { HallJobDetail } from '@/web/model/hall-job'
import type { CompanyTag, RecruitType } from '@/web/model/job-vocabulary'

const DAY = 86_400_000

export function makeJob(known: Partial<HallJobDetail> = {}): HallJobDetail {
  return HallJobDetail.parse({
    id: 1,
    title: '前端开发工程师',
    company: '青禾科技',
    companyLogoUrl: null,
    companyTags: ['internet'],
    cities: ['杭州'],
    recruitType: 'campus',
    educationMin: 'bachelor',
    experienceLevel: 'fresh',
    experienceRequirement: null,
    yearsMin: null,
    yearsMax: null,
    category: '技术',
    subcategory: '前端',
    categoryL3: null,
    graduationYears: [2027],
    graduationRequirement: '2027 届毕业生',
    majorRequirement: null,
    major: [],
    majorStatus: 'unrestricted',
    overseasStudents: true,
    acceptsFreshGrad: true,
    industries: ['互联网'],
    salaryMin: 18000,
    salaryMax: 28000,
    applyTypes: ['website'],
    applyEmails: [],
    status: 'open',
    deadline: { policy: 'rolling' },
    postedAt: null,
    firstSeenAt: null,
    lastSeenAt: null,
    sourceId: 'official',
    url: 'https://campus.qinghe-tech.example/jobs/1',
    skills: [],
    rawFields: {},
    snippet: '参与核心产品的设计与交付',
    description: '参与核心产品的设计与交付，与产品、设计和测试紧密合作。',
    emailSubjectRule: null,
    applyNote: null,
    ...known,
  })
}

interface Employer {
  company: string
  host: string
  industry: string
  tags: CompanyTag[]
  cities: string[]
}

const employers: Employer[] = [
  ['青禾科技', 'qinghe-tech', '互联网', ['internet', 'listed'], ['杭州', '上海']],
  ['云杉智能', 'yunshan-ai', '人工智能', ['ai_startup', 'unicorn'], ['北京', '深圳']],
  ['海棠银行', 'haitang-bank', '金融', ['soe', 'listed'], ['上海', '南京', '成都']],
  ['北辰汽车', 'beichen-auto', '汽车', ['listed'], ['合肥', '上海']],
  ['拾光传媒', 'shiguang-media', '文化传媒', ['internet'], ['北京', '长沙']],
  ['远山能源', 'yuanshan-energy', '能源', ['soe'], ['西安', '武汉']],
  ['微澜医疗', 'weilan-med', '医疗健康', ['unicorn'], ['苏州']],
  ['赤竹半导体', 'chizhu-semi', '半导体', ['foreign'], ['无锡', '上海']],
].map(([company, host, industry, tags, cities]) => ({
  company,
  host,
  industry,
  tags,
  cities,
})) as Employer[]

type Role = [
  title: string,
  recruitType: RecruitType,
  path: [string, string],
  payK: [number, number],
]

const roles: Role[] = [
  ['前端开发工程师', 'campus', ['技术', '前端'], [18, 28]],
  ['产品经理（校招）', 'campus', ['产品', '产品经理'], [16, 25]],
  ['数据分析实习生', 'intern', ['技术', '数据'], [4, 6]],
  ['管理培训生', 'campus', ['职能', '管培生'], [10, 16]],
  ['Java 后端工程师', 'social', ['技术', '后端'], [25, 40]],
]

const skillsOf: Record<string, string[]> = {
  前端: ['TypeScript', 'Vue', '工程化'],
  产品经理: ['需求分析', '数据驱动', '原型设计'],
  数据: ['SQL', 'Python', '可视化'],
  管培生: ['沟通协作', '英语六级'],
  后端: ['Java', 'MySQL', '分布式'],
}

/** Every employer with its openings, the newest first. */
/** `site` has a page for each job; without one they lead nowhere. */
export function sampleJobs(now: number, site?: string): HallJobDetail[] {
  const openings = roles.flatMap((role, round) =>
    employers.map((employer) => ({ role, employer, round })),
  )
  return openings.map(({ role, employer, round }, place) => {
    const [title, recruitType, [category, subcategory], [low, high]] = role
    const at = (daysAgo: number) => new Date(now - daysAgo * DAY).toISOString()
    const id = 3001 + place
    return makeJob({
      id,
      title: recruitType === 'campus' ? `${title.replace('（校招）', '')}（2027 届校招）` : title,
      company: employer.company,
      companyTags: employer.tags,
      industries: [employer.industry],
      cities: employer.cities,
      recruitType,
      category,
      subcategory,
      salaryMin: low * 1000,
      salaryMax: high * 1000,
      experienceLevel: recruitType === 'social' ? '3_5' : 'fresh',
      acceptsFreshGrad: recruitType !== 'social',
      graduationYears: recruitType === 'social' ? [] : [2027],
      graduationRequirement: recruitType === 'social' ? null : '2027 届毕业生',
      deadline:
        place % 3 === 0
          ? { policy: 'dated', deadline: at(-10 - place).slice(0, 10) }
          : { policy: 'rolling' },
      postedAt: at(round * 3 + (place % 4)),
      firstSeenAt: at(round * 3 + (place % 4)),
      lastSeenAt: at(0),
      url: `${site ?? `https://campus.${employer.host}.example`}/jobs/${id}`,
      skills: skillsOf[subcategory] ?? [],
    })
  })
}
