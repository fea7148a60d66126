import type { ProfileSectionKey } from '@/web/model/profile-form'

/** `*` behind a label: applications nearly always ask for it. */
type FieldText = [key: string, label: string, placeholder: string, options?: readonly string[]]

export interface SectionText {
  dataKey: ProfileSectionKey
  title: string
  description: string
  fields: FieldText[]
  collapsible?: true
}

/** In the order of the national standard. */
const peoples =
  '汉族 蒙古族 回族 藏族 维吾尔族 苗族 彝族 壮族 布依族 朝鲜族 满族 侗族 瑶族 白族 土家族 哈尼族 哈萨克族 傣族 黎族 傈僳族 佤族 畲族 高山族 拉祜族 水族 东乡族 纳西族 景颇族 柯尔克孜族 土族 达斡尔族 仫佬族 羌族 布朗族 撒拉族 毛南族 仡佬族 锡伯族 阿昌族 普米族 塔吉克族 怒族 乌孜别克族 俄罗斯族 鄂温克族 德昂族 保安族 裕固族 京族 塔塔尔族 独龙族 鄂伦春族 赫哲族 门巴族 珞巴族 基诺族'.split(
    ' ',
  )
const parties = ['中共党员', '团员', '民主党派', '无党派人士', '群众', '预备党员']
const papers = [
  '身份证',
  '护照',
  '港澳居民来往内地通行证',
  '台湾居民来往大陆通行证',
  '军人证',
  '港澳台居民居住证',
  '其他',
]
const degrees = ['学士', '双学士', '硕士', '博士', 'MBA', '高中', '其他']
const educations = [
  '博士研究生',
  'MBA',
  '硕士研究生',
  '本科',
  '本科双学位',
  '专科',
  '大专',
  '中专',
  '高中',
]
const awardLevels = ['国际级', '国家级', '省级', '市级', '县区级', '校级', '院级']

const started: FieldText = ['start_time', '开始日期', 'YYYY-MM']
const ended: FieldText = ['end_time', '结束日期', 'YYYY-MM']

/** The sections that most applications ask for, in words of their own. */
export const sectionTexts = {
  basic: {
    dataKey: 'basic_info',
    title: '基本信息',
    description: '姓名、联系方式、证件信息等个人基础资料',
    fields: [
      ['name', '姓名*', '请输入姓名'],
      ['gender', '性别', '请选择性别', ['男', '女']],
      ['date_of_birth', '出生日期', 'YYYY-MM-DD'],
      ['ethnicity', '民族', '请选择民族', peoples],
      ['phone_number', '联系电话*', '请输入手机号'],
      ['email', '电子邮箱', '请输入邮箱'],
      ['political_affiliation', '政治面貌', '请选择政治面貌', parties],
      ['type_of_ID_number', '证件类型', '请选择证件类型', papers],
      ['ID_number', '证件号码', '请输入证件号码'],
      ['marital_status', '婚姻状况', '请选择婚姻状况', ['未婚', '已婚', '离异', '丧偶', '其他']],
      ['household_registration_location', '户籍所在地', '请输入户籍所在地'],
      ['hometown', '籍贯', '例如：山东青岛'],
      ['current_residence', '现居住城市', '例如：上海市'],
      ['emergency_contact', '紧急联系人', '请输入紧急联系人姓名'],
      ['emergency_contact_number', '紧急联系人电话', '请输入联系电话'],
      ['emergency_contact_relationship', '与紧急联系人关系', '例如：父亲'],
    ],
  },
  education: {
    dataKey: 'education_background',
    title: '教育背景',
    description: '学校、专业、学位、GPA 及主修课程',
    fields: [
      ['school', '学校*', '请输入学校名称'],
      ['degree', '学位*', '请选择学位', degrees],
      ['education_level', '学历*', '请选择学历', educations],
      ['major', '专业*', '请输入专业'],
      ['institute', '院系', '请输入院系'],
      started,
      ended,
      ['city', '学校所在城市', '例如：北京'],
      ['score', 'GPA/总平均分', '例如：3.8/4.0'],
      ['minor', '辅修/二学位', '请输入辅修专业'],
      ['major_courses', '主修课程', '请填写主要课程...'],
    ],
  },
  work: {
    dataKey: 'work_experience',
    title: '工作/实习经历',
    description: '实习或全职经历，包含公司、职位及工作内容',
    fields: [
      ['company', '公司*', '请输入公司名称'],
      ['department', '部门', '所在部门'],
      ['position', '职位*', '请输入职位'],
      started,
      ['end_time', '结束日期', 'YYYY-MM 或 至今'],
      ['location', '工作地点', '例如：上海'],
      ['job_description', '工作内容 (STAR)', '请详细描述工作内容...'],
      ['achievements', '工作成就', '请描述工作成就...'],
    ],
  },
  project: {
    dataKey: 'project_experience',
    title: '项目经历',
    description: '参与的课程项目或个人项目，突出角色与成果',
    fields: [
      ['course', '课程', '相关课程（如有）'],
      ['project_name', '项目名称*', '请输入项目名称'],
      ['team_type', '团队/个人', '例如：团队5人'],
      ['role', '角色', '例如：核心开发'],
      started,
      ended,
      ['project_description', '项目内容 (STAR)', '描述项目背景及目标...'],
      ['achievements', '成就', '描述项目成果...'],
    ],
  },
  skills: {
    dataKey: 'skills',
    title: '技能与爱好',
    description: '语言能力、计算机技能、证书及个人爱好',
    fields: [
      ['languages', '语言能力', '例如：英语CET-6、日语N1'],
      ['computer_skills', '计算机技能', '例如：Python, Office, Photoshop'],
      ['other_skills', '其他技能与证书', '例如：CPA、驾照'],
      ['hobbies', '爱好', '例如：篮球、阅读'],
    ],
  },
  tests: {
    dataKey: 'standardized_tests',
    title: '标准化考试',
    description: 'CET、TOEFL、GRE 等标准化考试成绩',
    fields: [
      ['test_name', '考试名称*', '例如：CET-6、TOEFL'],
      ['test_date', '考试时间', 'YYYY-MM'],
      ['score', '成绩', '例如：580'],
    ],
  },
  evaluation: {
    dataKey: 'self_evaluation',
    title: '自我评价',
    description: '用简短的话总结个人优势和职业竞争力',
    fields: [['content', '自我评价', '用一段话总结您的竞争力...']],
  },
  research: {
    dataKey: 'research_experience',
    title: '科研经历',
    description: '实验室课题、研究方向及学术成果',
    collapsible: true,
    fields: [
      ['lab_name', '实验室名称*', '请输入实验室名称'],
      ['research_direction', '研究方向/成果', '请输入研究方向'],
      ['project_name', '项目名称*', '请输入项目名称'],
      ['team_type', '团队/个人', '例如：团队5人'],
      ['role', '角色', '例如：主要研究员'],
      started,
      ended,
      ['description', '项目简述', '描述研究内容...'],
      ['achievements', '成就', '描述研究成果...'],
    ],
  },
  publications: {
    dataKey: 'publications',
    title: '论文/研究报告',
    description: '已发表论文、期刊文章或研究报告',
    collapsible: true,
    fields: [
      ['title', '文章题目*', '请输入论文/著作名称'],
      ['journal', '发表刊物', '请输入期刊/出版社'],
      ['publication_date', '发表时间*', 'YYYY-MM'],
      ['authors', '作者', '请输入作者（逗号分隔）'],
      ['summary', '简单介绍', '请简要描述...'],
      ['skills_involved', '涉及的专业知识和技能', '请输入涉及技能'],
    ],
  },
  honors: {
    dataKey: 'honors',
    title: '奖励与荣誉',
    description: '竞赛获奖、奖学金及其他荣誉表彰',
    collapsible: true,
    fields: [
      ['honor_type', '类型', '请选择类型', ['竞赛', '奖学金', '其他']],
      ['scope_level', '奖励层次', '请选择奖励层次', awardLevels],
      ['honor_name', '项目名/奖学金名*', '例如：国家奖学金'],
      ['award', '所获奖项', '例如：一等奖'],
      ['description', '项目描述', '请描述详情...'],
      ['honor_date', '日期*', 'YYYY-MM'],
      ['awarding_body', '授奖单位', '请输入授奖单位'],
      ['participant_count', '参赛人数', '例如：500'],
    ],
  },
  extracurricular: {
    dataKey: 'extracurricular',
    title: '课外活动',
    description: '社团、志愿服务、学生组织等课外经历',
    collapsible: true,
    fields: [
      ['organization', '协会/组织*', '请输入组织名称'],
      started,
      ended,
      ['position', '担任职务', '例如：社长'],
      ['description', '活动介绍', '请描述活动内容...'],
    ],
  },
  supplementary: {
    dataKey: 'supplementary',
    title: '补充信息',
    description: '其他需要补充的特长、爱好或说明',
    collapsible: true,
    fields: [['content', '补充信息', '其他需要补充的信息，如特长、爱好、其他说明等']],
  },
} satisfies Record<string, SectionText>

/** The other sections: their fields come from the record itself. */
export const otherSections: Partial<Record<ProfileSectionKey, [title: string, about: string]>> = {
  job_intentions: ['求职意向', '期望职位、城市、薪资和到岗时间'],
  language_proficiency: ['语言能力', '各语种水平、证书和四六级成绩'],
  certificates: ['证书', '职业资格、技能等级等证书'],
  family_members: ['家庭成员', '部分国企、银行网申要求填写'],
  patents: ['专利', '专利名称、类型和编号'],
  addresses: ['地址', '现居地、通讯地址、户籍地等'],
  application_preferences: ['申请偏好', '实习时间、内推码、是否接受调剂'],
  training_experience: ['培训经历', '参加过的培训课程和机构'],
  computer_skills_detail: ['计算机技能明细', '逐项技能和掌握程度'],
  ai_tool_applications: ['AI 工具应用', '用过的 AI 工具和实践项目'],
  combined_experience: ['综合经历', '个别网申把工作、实习、项目合成一栏时使用'],
  education_awards_summary: ['竞赛与荣誉汇总', '个别网申要求合并填写的竞赛和荣誉'],
}

export const privacyNotes: Partial<Record<ProfileSectionKey, string>> = {
  basic_info:
    '证件号码用于网申表单里要求填写证件的栏目，岗位推荐和匹配分不读取。不需要可以留空，填了也能随时清除。',
  family_members:
    '只在网申表单有家庭情况栏目时填写，岗位推荐和匹配分不读取。不需要可以留空，填了也能随时删除。',
}

export const fieldLabels: Readonly<Record<string, string>> = {
  experience_type: '经历类型',
  activity_type: '活动类型',
  is_current: '是否仍在职',
  highest_education: '最高学历',
  work_experience_status: '工作经验状态',
  work_experience_years: '工作年限',
}
export const certificateLabels: Readonly<Record<string, string>> = {
  certificate_type: '证书类别',
  level: '证书等级',
  score: '成绩',
}
export const certificateOrder = [
  'certificate_name',
  'certificate_type',
  'level',
  'score',
  'obtained_date',
  'issuing_organization',
  'certificate_number',
  'description',
]

/** What the values of the record read like. */
export const optionLabels: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  experience_type: { internship: '实习', employment: '正式工作', other: '其他' },
  activity_type: { campus_leadership: '在校职务', campus_activity: '校园活动', other: '其他' },
}

/** In the order of the navigation. The last group also takes what no group names. */
export const sectionGroups: readonly { title: string; foldable?: true; sections: string[] }[] = [
  { title: '常用', sections: ['basic', 'education', 'work', 'project', 'skills', 'evaluation'] },
  {
    title: '加分项',
    sections: [
      'research',
      'publications',
      'honors',
      'extracurricular',
      'tests',
      'certificates',
      'language_proficiency',
      'patents',
      'training_experience',
    ],
  },
  {
    title: '网申常问',
    sections: [
      'job_intentions',
      'application_preferences',
      'family_members',
      'addresses',
      'supplementary',
    ],
  },
  {
    title: '更多',
    foldable: true,
    sections: [
      'computer_skills_detail',
      'ai_tool_applications',
      'combined_experience',
      'education_awards_summary',
    ],
  },
]
