import type { TextLine } from './text-line'

export type SectionName =
  | 'person'
  | 'intention'
  | 'education'
  | 'work'
  | 'internship'
  | 'projects'
  | 'research'
  | 'campus'
  | 'honors'
  | 'skills'
  | 'languages'
  | 'certificates'
  | 'hobbies'
  | 'publications'
  | 'evaluation'

const headings: [SectionName, RegExp][] = [
  [
    'person',
    /^(个人信息|基本信息|个人资料|联系方式|个人简历|contacts?|contactinformation|personal(information|details)?)$/,
  ],
  ['intention', /^(求职意向|求职目标|意向岗位|objective|careerobjective)$/],
  ['education', /^(教育背景|教育经历|教育|学习经历|education(albackground)?|academicbackground)$/],
  ['internship', /^(实习经历|实习经验|实习|实践经历|internships?|internshipexperience)$/],
  [
    'work',
    /^(工作经历|工作经验|工作|职业经历|实习工作经历|工作实习经历|experience|workexperience|professionalexperience|employment(history)?|workhistory)$/,
  ],
  ['projects', /^(项目经历|项目经验|项目|projects?|projectexperience|selectedprojects)$/],
  ['research', /^(科研经历|研究经历|科研项目|学术经历|research(experience)?)$/],
  [
    'campus',
    /^(校园经历|校内经历|在校经历|学生工作|学生干部经历|社团经历|社团活动|社会实践|志愿服务|课外活动|leadership(experience)?|activities|extracurricular(activities)?|volunteer(experience|ing)?|campusexperience)$/,
  ],
  [
    'honors',
    /^((?:所获)?(?:荣誉|获奖|奖励|奖项|奖学金)(?:及|与|和)?(?:荣誉|奖项|奖励|情况|经历|证书|称号)?|awards?|hono(u)?rs|hono(u)?rs(and|&)?awards|awards(and|&)?hono(u)?rs)$/,
  ],
  [
    'skills',
    /^(专业技能|个人技能|技能特长|技能证书|技能|技能清单|技能(?:与|及|和)(?:证书|其他|爱好)|其他(?:技能|信息)?|相关技能|it技能|计算机技能|skills?|technicalskills|skills(and|&)?interests|keyskills)$/,
  ],
  ['languages', /^(语言能力|外语水平|语言|languages?)$/],
  ['certificates', /^(资格证书|证书|相关证书|certificat(es|ions))$/],
  ['hobbies', /^(兴趣爱好|爱好|个人爱好|兴趣|interests|hobbies)$/],
  ['publications', /^(论文发表|发表论文|学术成果|论文|publications?)$/],
  [
    'evaluation',
    /^(自我评价|个人评价|自我介绍|个人总结|个人优势|个人简介|关于我|summary|profile|aboutme|professionalsummary|selfevaluation)$/,
  ],
]

const lookUp = (text: string) => headings.find(([, pattern]) => pattern.test(text))?.[0]

/** Templates write "教 育 背 景", "一、教育经历" or "教育背景 EDUCATION". */
export function headingOf(text: string): SectionName | undefined {
  if (text.length > 40 || /[。；;，]/.test(text)) return undefined
  const bare = text
    .replace(/^[一二三四五六七八九十\d]+[、.．]/, '')
    .replace(/[^\p{Letter}&]/gu, '')
    .toLowerCase()
  const chinese = bare.replace(/[^\p{Script=Han}]/gu, '')
  const latin = bare.replace(/\p{Script=Han}/gu, '')
  const found = lookUp(bare) ?? (latin && chinese ? lookUp(chinese) : undefined)
  // "Leadership & Activities": both name a section, and the first one counts.
  const parts = latin.split('&').map(lookUp)
  return found ?? (parts.every(Boolean) ? parts[0] : undefined)
}

export type Sections = Partial<Record<SectionName, TextLine[]>>

/** What stands before the first heading is about the person. */
export function partSections(lines: TextLine[]): Sections {
  const sections: Sections = {}
  let current: SectionName = 'person'
  for (const line of lines) {
    if (line.opensColumn) current = 'person'
    // In tables the content begins beside its heading.
    const [first = '', ...beside] = line.text.split('\t')
    const isLabelled = beside.length > 0 && !headingOf(line.text) && headingOf(first)
    if (isLabelled) current = isLabelled
    const text = isLabelled ? beside.join('\t') : line.text
    const heading = headingOf(text)
    if (heading) current = heading
    else (sections[current] ??= []).push({ ...line, text })
  }
  return sections
}
