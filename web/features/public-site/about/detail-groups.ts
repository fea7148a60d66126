import type { PageSection } from '@/web/core/site/page-text'

const detailGroups = [
  { id: 'details-product', title: '产品与公司', sections: ['公司简介', '产品事实与更新日期'] },
  {
    id: 'details-process',
    title: '网申流程与分工',
    sections: ['按求职步骤使用岚舟', '网申中的分工与结果核对'],
  },
  {
    id: 'details-data',
    title: '数据与反馈',
    sections: ['简历资料与登录状态', '查看来源与反馈问题'],
  },
  {
    id: 'details-scope',
    title: '适用范围与局限',
    sections: ['哪些信息不能由 AI 替你决定', '已知局限'],
  },
]

/** The sections by theme, each with its place in the page's text. None may be left out or missing. */
export function resolveDetailGroups(sections: readonly PageSection[]) {
  const groups = detailGroups.map((group) => ({
    ...group,
    sections: group.sections.map((title) => {
      const index = sections.findIndex((section) => section.title === title)
      const section = sections[index]
      if (!section) {
        throw new Error(`[about] public-pages 里找不到小节「${title}」，请同步 detailGroups`)
      }
      return { section, index }
    }),
  }))
  const known = new Set(detailGroups.flatMap((group) => group.sections))
  const left = sections.filter(({ title }) => !known.has(title)).map(({ title }) => title)
  if (left.length > 0) {
    throw new Error(`[about] 小节未分组，页面会漏掉原文：${left.join('、')}`)
  }
  return groups
}
