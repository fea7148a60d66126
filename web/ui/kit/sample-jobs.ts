/** What the kit's lists show: short and long names, all states, as many as a list has in daily use. */
const firms = [
  '星河智能',
  '远山银行',
  '北辰汽车研究院',
  '青禾科技',
  '海棠银行',
  '微澜医疗',
  '云杉智能',
]
const posts = [
  '算法工程师（大模型推理优化方向，2027 届校园招聘）',
  '金融科技管培生',
  '嵌入式软件开发工程师',
  '前端开发工程师',
  'Quantitative Research Analyst, Global Markets Graduate Programme 2027',
]
const states = [
  { tone: 'warning', state: '待你处理', note: '申请表已填好，请核对后确认投递。' },
  { tone: 'accent', state: '填写中', note: '已登录，正在填写教育经历。' },
  { tone: 'success', state: '已提交', note: '投递成功，官网已显示申请编号。' },
  { tone: 'neutral', state: '已关闭', note: '你关闭了任务' },
] as const
const times = ['刚刚', '26 分钟前', '3 小时前', '昨天', '12/16']

export const sampleJobs = Array.from({ length: 24 }, (_, index) => ({
  id: `job-${index + 1}`,
  firm: firms[index % firms.length]!,
  post: posts[index % posts.length]!,
  time: times[index % times.length]!,
  ...states[index % states.length]!,
}))
export type SampleJob = (typeof sampleJobs)[number]
