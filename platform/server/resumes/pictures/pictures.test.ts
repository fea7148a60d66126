import { createRequire } from 'node:module'
import { createCanvas, GlobalFonts, loadImage, type SKRSContext2D } from '@napi-rs/canvas'
import { expect, it } from 'vitest'
import { readResumeFile } from '@/platform/server/resumes/read-resume-file'
import { findPictureReader } from '.'
import { withRoundLetters } from './round-letters'

const font = '@expo-google-fonts/noto-sans-sc/400Regular/NotoSansSC_400Regular.ttf'
GlobalFonts.registerFromPath(createRequire(import.meta.url).resolve(font), 'Printed')

const resume = `周宁
电话：13912345678
教育背景
江州大学 会计学 本科 2022.09-2026.06
自我评价
做事细心，喜欢和数字打交道。`

/** A page turned by so many quarters, as phones leave it, and somewhat more. */
function pictureOf(
  text: string,
  quarters: number,
  letters = 30,
  more = 0,
  draw?: (context: SKRSContext2D) => void,
) {
  const canvas = createCanvas(1000, 1000)
  const context = canvas.getContext('2d')
  context.fillStyle = '#fff'
  context.fillRect(0, 0, 1000, 1000)
  context.fillStyle = '#222'
  context.font = `${letters}px Printed`
  context.translate(500, 500)
  context.rotate((quarters * Math.PI) / 2 + more)
  for (const [at, line] of text.split('\n').entries()) context.fillText(line, -400, at * 60 - 300)
  draw?.(context)
  return canvas.toBuffer('image/png')
}

// It is missing where machine code can't be installed.
const reader = await findPictureReader()

it.skipIf(!reader).each([0, 2])('reads a photo, turned by %i quarters', async (quarters) => {
  expect(await readResumeFile(pictureOf(resume, quarters))).toMatchObject({
    isFromPicture: true,
    record: {
      basic_info: { name: '周宁', phone_number: '13912345678' },
      education_background: [{ school: '江州大学', major: '会计学', end_time: '2026-06' }],
    },
  })
})

it.skipIf(!reader)('lays a page straight that was pictured at an angle', async () => {
  const jobs = `周宁
工作经历
江州银行　　　　　　　　　　　　　2024.07-2024.12
柜员
远山茶业公司　　　　　　　　　　　2023.06-2023.09
会计助理`
  const { record } = await readResumeFile(pictureOf(jobs, 0, 30, 0.07))
  expect(record?.work_experience).toMatchObject([
    { company: '江州银行', position: '柜员', start_time: '2024-07' },
    { company: '远山茶业公司', position: '会计助理', start_time: '2023-06' },
  ])
})

it.skipIf(!reader)('lays a bent sheet flat', async () => {
  const jobs = `周宁
工作经历
江州银行股份有限公司　　　　　　　2024.07—2024.12
柜员
整理凭证一千二百份，办理开户四十余笔，无一差错
远山茶业有限公司　　　　　　　　　2023.06—2023.09
会计助理`
  const flat = await loadImage(pictureOf(jobs, 0))
  const bent = createCanvas(1000, 1000)
  const context = bent.getContext('2d')
  for (let x = 0; x < 1000; x++) {
    context.drawImage(flat, x, 0, 1, 1000, x, 45 * Math.sin(x / 320), 1, 1000)
  }
  const { record } = await readResumeFile(bent.toBuffer('image/png'))
  expect(record?.work_experience).toMatchObject([
    { company: '江州银行股份有限公司', position: '柜员', end_time: '2024-12' },
    { company: '远山茶业有限公司', position: '会计助理', end_time: '2023-09' },
  ])
})

it.skipIf(!reader)('reads the cells of a table in a photo one by one', async () => {
  const cells = [
    ['姓名', '周宁', '电话', '13912345678'],
    ['时间', '单位', '职务', '证明人'],
    ['2024.07-', '江州市第一人', '收费员', '王敏'],
    ['2025.03-', '远山茶业有限', '会计助理', '李洁'],
  ]
  const below = [[], [], ['2024.12', '民医院'], ['2025.08', '公司']]
  const picture = pictureOf('', 0, 26, 0.05, (context) => {
    for (const [row, texts] of cells.entries()) {
      for (const [at, text] of texts.entries()) {
        const [x, y] = [at * 200 - 400, row * 76 - 300]
        context.strokeRect(x, y, 200, 76)
        context.fillText(text, x + 12, y + 30)
        context.fillText(below[row]?.[at] ?? '', x + 12, y + 62)
      }
    }
  })
  const { record } = await readResumeFile(picture)
  expect(record).toMatchObject({
    basic_info: { name: '周宁', phone_number: '13912345678' },
    work_experience: [
      {
        company: '江州市第一人民医院',
        position: '收费员',
        start_time: '2024-07',
        end_time: '2024-12',
      },
      { company: '远山茶业有限公司', position: '会计助理', end_time: '2025-08' },
    ],
  })
})

it.each(['xo4', 'x04'])('tells "o" from "0" by its height in %s', (printed) => {
  const line = createCanvas(120, 48)
  const context = line.getContext('2d')
  context.fillStyle = '#fff'
  context.fillRect(0, 0, 120, 48)
  context.fillStyle = '#222'
  context.font = '36px Printed'
  context.fillText(printed, 6, 38)
  const endOf = (count: number) => (6 + context.measureText(printed.slice(0, count)).width) / 48
  const letters = Array.from('x04', (text, at) => {
    const [start, end] = [endOf(at), endOf(at + 1)]
    return { text, start, end, at: 0, isApart: false }
  })
  const read = withRoundLetters(letters, line)
  expect(read.map(({ text }) => text).join('')).toBe(printed)
})

it.skipIf(!reader)('refuses what is not clear', async () => {
  const { error } = await readResumeFile(pictureOf(resume, 0, 4))
  expect(error).toContain('不够清楚')
})
