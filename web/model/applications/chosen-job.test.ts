import { expect, it } from 'vitest'
import { isChosen } from './chosen-job'

const APPLYING = /投|网申|申请/
const numbered = `找到这些在招岗位：

1. **前端开发工程师** · 青禾科技（杭州）
   15k，[链接](https://jobs.example.com/1)
2. 前端开发工程师 · 云图科技（上海）
3. 产品经理 · 拾光传媒

想投递哪一个，告诉我「投递第 1 个」就行。`
const table = `| 岗位 | 公司 |
| --- | --- |
| 前端开发工程师 | 青禾科技 |
| 前端开发工程师 | 云图科技 |
| 产品经理 | 拾光传媒 |`
const asked = '要现在投递青禾科技的前端开发工程师吗？'
const jobs = ['青禾科技 前端开发工程师', '云图科技 前端开发工程师', '拾光传媒 产品经理']

it.each<[said: string, shown: string, places: number[]]>([
  ['帮我投青禾的前端', '', [1]],
  ['帮我投青禾科技的前端', '', [1]],
  ['开始投', numbered, [1, 2, 3]],
  ['把这三个岗位都投了', numbered, [1, 2, 3]],
  ['投第二个', numbered, [2]],
  ['2', numbered, [2]],
  ['第三个吧', numbered, [3]],
  ['投1和3', numbered, [1, 3]],
  ['前两个都投', table, [1, 2]],
  ['投最后一个', table, [3]],
  ['投产品那个', table, [3]],
  ['产品经理 · 拾光传媒', numbered, [3]],
  ['好的', asked, [1]],
  ['谢谢', numbered, []],
  ['第二个要求什么学历？', numbered, []],
  ['看看青禾的前端', '', []],
  ['青禾的前端怎么投？', '', []],
  ['第二个怎么申请', numbered, []],
  ['不知道怎么投，你帮我投第二个吧', numbered, [2]],
  ['能帮我投一下青禾的前端吗？', '', [1]],
  ['帮我投递', '这个网页写的是校园招聘。', []],
])('"%s" chooses of what was shown: %#', (said, shown, places) => {
  const chosen = jobs.flatMap((job, at) => {
    const [company = '', title = ''] = job.split(' ')
    const isMeant = isChosen({ companies: [company], title }, APPLYING, [{ shown, said }])
    return isMeant ? at + 1 : []
  })
  expect(chosen).toEqual(places)
})

it('counts in the last list, whatever was said since', () => {
  const job = { companies: ['云图科技'], title: '前端开发工程师' }
  const isMeant = (shown: string, said: string) =>
    isChosen(job, APPLYING, [
      { shown: numbered, said: '第三个收藏一下' },
      { shown, said },
    ])
  expect(isMeant('已经收藏。', '帮我投第二个')).toBe(true)
  expect(isMeant('我可以：\n- 推荐岗位\n- 看看进展', '帮我投第二个')).toBe(true)
  expect(isMeant('面试定在 1 点还是 2 点？', '2')).toBe(false)
})
