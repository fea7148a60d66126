import type { ResumeDocument } from '@/web/model/resume/document'
import { normalizeResume } from '@/web/model/resume/normalize'
import { type ResumeSectionKey, resumeSectionKeys } from '@/web/model/resume/sections'
import { ResumeTemplateId } from '@/web/model/resume/templates'
import { chineseResume } from './sample-resumes'

const WORDS = [
  '负责活动平台的组件库',
  '把上线周期由五天缩短到两天',
  '首屏渲染时间降至 1.1 秒',
  '推动单元测试覆盖率提升到 76%',
  '独立完成客服工作台的改版',
  '用 TypeScript 与 Vue 重写列表',
  '与三个部门对接需求并按期交付',
  '整理两百份问卷，写成调研报告',
  '获得年度优秀实习生称号',
]

/** Their entries stand side by side where their author wants it. */
const SHORT: readonly ResumeSectionKey[] = ['profiles', 'skills', 'languages', 'interests']

/** The same résumé for the same number: a Chinese one of one to five pages, in any template. */
export function randomResume(number: number): ResumeDocument {
  const random = dice(number)
  const below = (limit: number) => Math.floor(random() * limit)
  const chance = (share: number) => random() < share
  const one = <Value>(values: readonly Value[]): Value => {
    const value = values[below(values.length)]
    if (value === undefined) throw new Error('Nothing to choose from')
    return value
  }
  const several = <Value>(most: number, make: (index: number) => Value) =>
    Array.from({ length: below(most + 1) }, (_, index) => make(index))

  const sentence = () =>
    Array.from({ length: 1 + below(chance(0.2) ? 9 : 4) }, () => one(WORDS)).join('，')
  const paragraph = () => `<p>${sentence()}。</p>`
  const list = (tag: string) =>
    `<${tag}>${several(6, () => `<li>${paragraph()}</li>`).join('')}</${tag}>`
  const description = () => one([() => '', paragraph, () => list('ul'), () => list('ol')])()

  const document = chineseResume()
  const { metadata, picture, sections, summary } = document
  metadata.template = ResumeTemplateId.options[number % ResumeTemplateId.options.length]!
  picture.hidden = chance(0.5)
  summary.content = paragraph()
  const amount = one([1, 2, 4])
  for (const key of resumeSectionKeys) {
    const section = sections[key]
    const samples = [...section.items]
    section.items = several(amount * 2, (index) => {
      const item = { ...one<object>(samples), id: `${key}-${index}` }
      return 'description' in item ? { ...item, description: description() } : item
    }) as never
    section.columns = SHORT.includes(key) ? 1 + below(2) : 1
    section.keepTogether = chance(0.05)
    section.startOnNewPage = chance(0.04)
  }
  sections.skills.layout = one(['default', 'inline'])

  Object.assign(metadata.page, {
    gapX: 2 + below(8),
    gapY: 2 + below(8),
    marginX: 14 + below(30),
    marginY: 12 + below(30),
    hideSectionIcons: chance(0.5),
  })
  metadata.design.level.type = one(['circle', 'rectangle', 'progress-bar', 'icon'])
  const { body, heading } = metadata.typography
  const font = { fontFamily: 'Noto Sans SC', fontWeights: ['400', '700'] }
  Object.assign(body, font, { fontSize: 8 + below(5), lineHeight: 1.2 + below(6) / 10 })
  Object.assign(heading, font, { fontSize: body.fontSize + below(8), lineHeight: 1.5 })
  return normalizeResume(document)
}

/** Evenly spread numbers from 0 up to 1, always the same ones for the same seed. */
function dice(seed: number): () => number {
  let state = seed
  return () => {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), 1 | state)
    mixed = (mixed + Math.imul(mixed ^ (mixed >>> 7), 61 | mixed)) ^ mixed
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }
}
