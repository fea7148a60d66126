import { profileSectionCatalogue } from '@/web/model/profile-form'
import { captionOf } from './form-captions'

/** A field of a profile's section, `basic_info.email`; without a field all entries of a list. */
export type Place = string

/** Facts without a field of their own have a line each there: "衣服尺码：L". */
export const OTHER_FACTS: Place = 'supplementary.content'

/** What forms call the facts of a profile, and where it holds them. The first place also takes a new answer. */
const places: [RegExp, string][] = [
  [
    /^(本人|真实|中文|申请人|候选人|应聘者|学生)*(姓名|名字)$|^(怎么)?称呼[你您]?$|^叫(什么|啥)(名字)?$|^(本人|申请人|应聘人|承诺人)?签名$|^(full|legal)?name$/i,
    'basic_info.name',
  ],
  [/^英文(姓?名|名字)$/, 'basic_info.english_name'],
  [
    /^(本人|移动|联系|常用)*(手机|电话|联系方式)(号码?)?(是?多少)?$|^(mobile|cell)?(tele)?(phone|mobile)(number)?$/i,
    'basic_info.phone_number',
  ],
  [/^(电子|个人|常用|联系)*(邮箱|信箱|邮件|e-?mail)(地址)?$/i, 'basic_info.email'],
  [/^微信(号码?|账号)?$/, 'basic_info.wechat'],
  [/^性别$/, 'basic_info.gender'],
  [/^(出生(日期|年月日?|时间)?|生日)$|^(dateofbirth|birthday)$/i, 'basic_info.date_of_birth'],
  [/^(籍贯|家乡|老家(在哪里?)?|(是?哪里|什么地方)人)$/, 'basic_info.hometown'],
  [/^(户籍|户口)(所在)?(地|城市|地址)?$/, 'basic_info.household_registration_location'],
  [/^(身份证|证件)件?(号码?)$/, 'basic_info.ID_number'],
  [/^婚[姻育](状[况态])?$/, 'basic_info.marital_status'],
  [
    /^(现|目前|当前|常)?(居住?|住|所在)(地|城市|地点|地区)$|^(现在|目前)?住(在哪|哪)(里|个城市)?$|^(current)?(city|location)$/i,
    'basic_info.current_residence',
  ],
  [/^((通[讯信]|联系|邮寄|详细)地址|(现|目前|常)?居?住(地址|址))$/, 'basic_info.detailed_address'],
  [/^家庭(详细)?(地址|住址)$/, 'basic_info.home_address'],
  [
    /^(期望|意向|希望|理想|第一志愿)的?(工作|就业)?(城市|地点?|地区)$|^工作(城市|地点?)意向$|^希望在(哪里?|哪个城市)工作$/,
    'basic_info.expected_work_cities job_intentions.expected_city',
  ],
  [
    /^(期望|意向)(从事)?的?(职位|岗位|职业)$/,
    'job_intentions.intended_position basic_info.position',
  ],
  [
    /^(期望|意向|希望|理想)的?(税[前后])?(月薪|月收入|薪[资酬水]|工资|待遇)(要求|范围)?$|^(薪[资酬]|工资|待遇|月薪)(期望|要求)$/,
    'job_intentions.expected_monthly_salary job_intentions.expected_salary basic_info.salary',
  ],
  [
    /^(期望|意向|希望|理想)的?(税[前后])?年薪$/,
    'job_intentions.expected_annual_salary job_intentions.expected_annual_salary_wan',
  ],
  [
    /^(最早|最快|预计|期望|可以?|能)*到岗(日期|时间)?$|^(最早|最快|预计|期望|可以?|能)+(入职|上岗|上班|报到)(日期|时间)?$|^最[早快](什么时候|何时|哪天|几号)(能|可以?)(来|到岗|入职|上班|报到)$|^能(来|到)的?(时间|日期)$/,
    'job_intentions.expected_start_date application_preferences.available_start_date basic_info.availability',
  ],
  [/^每?周可?(实习|出勤|到岗)天数$/, 'application_preferences.internship_days_per_week'],
  [
    /^可?(连续)?实习(时长|时间|周期|月数|期限|几个月)$/,
    'application_preferences.internship_duration_months',
  ],
  [
    /^(是否)?(接受|服从|同意|愿意)?(岗位|职位|工作)?(调剂|调配|分配)$/,
    'application_preferences.accept_transfer job_intentions.accept_transfer basic_info.adjustable basic_info.accept_job_transfer',
  ],
  [
    /^(是否)?(接受|能够?|可以?|适应)?出差$/,
    'job_intentions.accept_business_trip basic_info.accept_business_trip',
  ],
  [
    /^(是否)?(接受|能够?|可以?|适应)?加班$/,
    'job_intentions.accept_overtime basic_info.accept_overtime',
  ],
  [
    /^(毕业|就读|所在|当前|最高学历)*(学校|院校|大学|高校)(名[称字]|全称)?$|^在?哪(里|个学校)?(念书|读书|上学)$|^(university|college|school)(name)?$/i,
    'education_background.school basic_info.graduation_school',
  ],
  [
    /^(所学|就读|主修)?专业(名[称字])?$|^[学念读]的?(什么|啥)专业$|^(major|fieldofstudy|\/)+$/i,
    'education_background.major basic_info.highest_major',
  ],
  [
    /^(最高|当前|目前)?(学历|教育程度|文化程度)(层次)?$/,
    'education_background.education_level basic_info.highest_education',
  ],
  [/^(最高|所获|已获)?学位$/, 'education_background.degree basic_info.highest_degree'],
  [/^(所在)?(学院|院系)(名称)?$/, 'education_background.institute'],
  [
    /^入学(日期|时间|年月|年份)$|^(在校|就读|学习)(时间|期间)开始$/,
    'education_background.start_time',
  ],
  [
    /^(预计|应届)?毕业(日期|时间|年月|年份)$|^(哪年|何时|什么时候)毕业$|^(在校|就读|学习)(时间|期间)结束$|^(expected)?graduation(date|year)$/i,
    'education_background.end_time basic_info.graduation_date',
  ],
  [/^(gpa|(平均)?(学分)?绩点)(\/满分(绩点|满分)?)?$/i, 'education_background.score'],
  [/^(加权)?平均(成绩|分数?)$|^加权(成绩|分数?)$/, 'education_background.score'],
  [/^(专业|班级|成绩)?排名$/, 'education_background.major_ranking education_background.ranking'],
  [/^((实习|工作)的?(公司|单位|企业)(名称)?|公司名称)$/, 'work_experience.company'],
  [/^(实习|工作|担任|任职)的?(职位|岗位|职务)$/, 'work_experience.position'],
  [/^(工作|实习)(内容|描述|职责)$/, 'work_experience.job_description'],
  [/^(自我|个人)(评价|介绍|描述|简介|陈述)$/, 'self_evaluation.content'],
  [/^(兴趣)?爱好$/, 'skills.hobbies basic_info.hobbies self_evaluation.hobbies'],
  [/^(个人)?特长$/, 'basic_info.specialty self_evaluation.specialty'],
  [
    /^(专业|个人|掌握|计算机)?技能$|^(熟悉|掌握|常用)的?(办公)?软件$/,
    'skills.computer_skills skills.other_skills',
  ],
  [/^(语言|外语|英语)(能力|水平|等级)$/, 'skills.languages language_proficiency'],
  [/^(紧急)?联系人(姓名)?$/, 'basic_info.emergency_contact'],
  [
    /^(紧急联系人?|联系人)的?(联系)?(电话|手机|联系方式)(号码?)?$/,
    'basic_info.emergency_contact_number',
  ],
  [/^(实习|工作)+经[历验]$/, 'work_experience'],
  [/^(实习|工作|实践)+经[历验]$/, 'work_experience extracurricular project_experience'],
  [/^项目经[历验]$/, 'supplementary.projects project_experience'],
  [/^(科研|研究|项目|及|与|和)+经[历验]$/, 'project_experience research_experience'],
  [/^(科研|研究)(经历|成果)$/, 'supplementary.research research_experience publications'],
  [/^(校园|社团|社会实践|学生工作)(经历|活动)?$|^(校内|社团|学生干部)+任职/, 'extracurricular'],
  [/^(获奖|奖励|奖惩|荣誉|所获)+(情况|经历|荣誉|奖项)?$/, 'supplementary.awards honors'],
  [/^(所获|专业|资格|技能)*证书$/, 'supplementary.certificates certificates'],
]

/** Sections in which a caption of the profile's own means the same on any form. */
const ownSections = [
  'basic_info',
  'application_preferences',
  'job_intentions',
  'education_background',
]
/** These say it only where they stand. */
const VAGUE = /^(水平|成绩|其他|名|开始日期|结束日期|在校时间|类别|专业资格)$/

let ownCaptions: Map<string, Place> | undefined

function placeByOwnCaption(caption: string): Place | undefined {
  ownCaptions ??= new Map(
    profileSectionCatalogue()
      .filter(({ key }) => ownSections.includes(key))
      .toReversed()
      .flatMap(({ key, fields }) =>
        fields
          .map((field): [string, Place] => [
            captionOf(field.label.replace(/，.*/, '')),
            `${key}.${field.key}`,
          ])
          .filter(([own]) => !VAGUE.test(own))
          .toReversed(),
      ),
  )
  return ownCaptions.get(caption) ?? ownCaptions.get(`是否${caption}`)
}

const placeOf = (caption: string) =>
  places.find(([pattern]) => pattern.test(caption))?.[1] ?? placeByOwnCaption(caption)

/** A remark is no part of what a field asks: 首次登录将自动注册, 填全称. */
const REMARK = /^[*✱\s]*([^\s*✱]+)[*✱\s]+(?:(?:\S\s?){6}|[请填写按以与如]).*$/

/** Some forms say everything twice: Full name 姓名. */
const LATIN = /^[A-Za-z][A-Za-z\s'/.-]*\s|\s[A-Z][A-Za-z\s'/.-]*$/g

/** Where a profile says what a form's field asks for. */
export function placesFor(name: string): Place[] {
  const [, alone = ''] = REMARK.exec(name.trim()) ?? []
  const chinese = /\p{Script=Han}/u.test(name) ? name.replaceAll(LATIN, '') : ''
  const asked = [name, alone, chinese].filter(Boolean).map(captionOf)
  const place = [...new Set(asked)].map(placeOf).find(Boolean)
  return place ? place.split(' ') : []
}

/** 意向城市 and 期望工作地点 ask for the same. */
export function isSamePlace(one: string, other: string): boolean {
  const [place] = placesFor(one)
  return place !== undefined && placesFor(other)[0] === place
}
