/** Whose application the demonstration plays, and for what. */
export const demoCandidate = {
  name: '王小明',
  gender: '男',
  phone: '138****8888',
  email: 'wxm@mail.example',
  university: '示例大学',
  major: '计算机科学与技术',
  degree: '本科',
  graduationYear: '2026',
  internships: [
    { company: '示例科技', role: '后端开发实习生', period: '2024.07 - 2024.10' },
    { company: '示例零售', role: '算法实习生', period: '2025.03 - 2025.06' },
  ],
  targetCity: '北京',
} as const

export const demoJob = { company: '示例银行', title: '2026 春季校招 · 管理培训生' } as const

export const demoResumeFile = '王小明_简历_校招_中文版.pdf'

/** What no résumé tells: the demonstration proposes it when it asks the user. */
export const demoAnswers = { salary: '15k - 20k', start: '2026-07-01' } as const
