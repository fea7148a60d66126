import type { PublicPageText } from '@/web/core/site/page-text'

export default {
  sections: [
    {
      title: '怎样使用这些指南',
      paragraphs: [
        '第一次准备校招，从简历、网申或面试的完整流程开始；只想解决一个问题，直接搜索或按分类查找。每篇先给出做法，再说明理由，多数带有可以复制的清单或示例。示例里的人物、公司和数字都是虚构的，使用时换成你的事实。',
      ],
    },
  ],
  faqs: [],
  related: [
    '/guides/resume-preparation',
    '/guides/application-process',
    '/guides/interview-preparation',
  ],
} satisfies PublicPageText
