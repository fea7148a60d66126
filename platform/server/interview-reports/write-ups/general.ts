import type { Topic } from './topic'

/** What is asked whatever the position. */
export const general: Topic = {
  position: '通用',
  words: [],
  questions: {
    company: [
      '综合能力',
      '求职动机',
      '你对我们公司了解多少？为什么选择我们？',
      '求职动机 公司了解',
      '说一件具体的事：产品、业务或团队，以及它和你的关系。',
      '提前看公司近一年的产品和业务，选一个与岗位相关的点，说出自己的看法，再落到“我能做什么”。空泛的赞美没有帮助。',
    ],
    pressure: [
      '综合能力',
      '抗压',
      '同时有三件急事，你如何安排？',
      '时间管理 抗压 沟通',
      '问清真正的截止时间，排出先后，来不及的尽早说。',
      '先分清重要和紧急，确认每件事最晚的时间，能并行的并行；做不完的提前和相关人协商，而不是到点才说。用一次亲身经历说明。',
    ],
    teamwork: [
      '综合能力',
      '团队协作',
      '团队里有人一直不出力，你会怎么办？',
      '团队协作 沟通',
      '先了解原因，再重新分工，最后才向上反映。',
      '私下问清是能力、时间还是分工问题，把任务拆小并约定时间；仍无改善时带着事实和建议去找负责人。',
    ],
  },
  writeUps: [
    {
      company: '远山能源',
      title: '远山能源校招综合面试',
      from: 'niuke',
      city: '武汉',
      type: '校招',
      rounds: 2,
      daysAgo: 18,
      told: '各岗位一起面，每人十五分钟，先自我介绍，然后按简历提问。',
      asked: 'company pressure',
    },
    {
      company: '赤竹半导体',
      title: '赤竹半导体 HR 面都问什么',
      from: 'xiaohongshu',
      city: '上海',
      type: '校招',
      rounds: 3,
      daysAgo: 52,
      told: 'HR 面约半小时，氛围轻松，会确认到岗时间和城市意愿。',
      asked: 'company teamwork pressure',
    },
    {
      company: '北辰汽车',
      title: '北辰汽车群面与单面记录',
      from: 'internal',
      city: '上海',
      type: '校招',
      rounds: 2,
      daysAgo: 115,
      told: '群面看分工和时间控制，单面追问群面里的表现。',
      asked: 'teamwork pressure',
    },
  ],
}
