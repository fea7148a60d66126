import { textLine } from '@/platform/server/resumes/text-line'
import type { Maker } from './maker'
import { phrases } from './words/lists'

/**
 * What stands above or below each page, between the lines of whatever goes on over its edge. As little
 * as a letter does it belong to what somebody tells.
 */
/** What one can press on a page of the web, and whose it is. */
const BUTTONS = phrases(
  '首页 | 上一页 | 打印简历 | 导出 Word | 收藏 | 分享 | 关闭 | 我的投递 | 编辑 | 人才库 | 刷新 | 举报 | 立即沟通 | 联系 TA | 切换模板 | 下一份 | 登录 | 帮助',
)
const SITES = phrases(
  '好工作人才网 | 校园招聘平台 | 青鸟直聘 · 找工作更简单 | 就业信息网 | 简历编号：R20881736 | 更新时间：2026-03-18 09:20 | 本简历由求职者本人填写',
)

export function putPageMarks({ dice, isEnglish, medium, name, sheet }: Maker) {
  const { chance, int, pick, some } = dice
  if (!isEnglish && chance(medium === 'text' ? 0.08 : 0.02)) {
    const text = chance(0.5) ? some(BUTTONS, int(1, 4)).join('\t') : some(SITES, 2).join('\t')
    const line = textLine(text, sheet.looks.of('h'))
    const made = { line, section: 'letter', role: 't', cells: [], entry: -1 } as const
    const column = sheet.lines[0]?.column ?? 'across'
    if (chance(0.8)) sheet.lines.unshift({ ...made, cells: [], column })
    else sheet.lines.push({ ...made, cells: [], column: 'across' })
  }
  if (!chance(0.06) || sheet.lines.length < 12) return
  const title = isEnglish ? 'Curriculum Vitae' : pick(['个人简历', '求职简历', '简历', '学术简历'])
  const number = int(1, 3)
  const day = `${int(2024, 2026)}${pick(['年', '.', '-'])}${int(1, 12)}${pick(['月更新', ' 更新', ''])}`
  const text = pick([
    `${name} ${title}\t${day}`,
    `${name}\t${title}`,
    `${title}\t${name}\t${number}`,
    `${name} | ${title} | ${number}/3`,
    `${title} - ${name}\t1${int(30, 99)}${int(10000000, 99999999)}`,
  ])
  const at = int(8, sheet.lines.length - 1)
  const line = textLine(text, { ...sheet.looks.of('h'), room: Infinity, gap: 2 })
  if (line.size) line.size *= 0.85
  const { column } = sheet.lines[at]!
  sheet.lines.splice(at, 0, { line, section: 'letter', role: 't', cells: [], entry: -1, column })
}
