import { expect, test } from 'vitest'
import { defaultResumeData } from '@/web/model/resume/blank'
import type { ResumeTypography } from '@/web/model/resume/metadata'
import type { ResumeFontWeight } from '@/web/model/resume/style-rules'
import { findFont, fontFile } from './catalog'
import { fontDisplayName, selectableFonts } from './font-names'
import { planResumeFonts, resolveWeights } from './plan'
import { detectScripts, hasCjkText, localeScript } from './scripts'

const typography = (family: string, weights: ResumeFontWeight[]): ResumeTypography => ({
  body: { fontFamily: family, fontWeights: weights, fontSize: 10, lineHeight: 1.5 },
  heading: { fontFamily: family, fontWeights: weights, fontSize: 14, lineHeight: 1.5 },
})

const planned = (...plan: Parameters<typeof planResumeFonts>) =>
  planResumeFonts(...plan).fonts.map(
    ({ family, weight, italic }) => `${family} ${weight}${italic ? ' italic' : ''}`,
  )

test('a Chinese résumé in a Latin family is printed with Chinese fallbacks, in italics too', () => {
  const plan = planResumeFonts(typography('Roboto', ['400', '700']), 'en-US', true)
  expect(plan.typography.body.fontFamily).toEqual(['Roboto', 'Noto Sans SC', 'Noto Sans'])
  const upright = plan.fonts.find(({ family }) => family === 'Noto Sans SC')
  expect(plan.fonts).toContainEqual({ ...upright, italic: true })
  expect(upright?.src).toBe('/resume-fonts/noto-sans-sc-400.ttf')
})

test('office families are drawn with their likes, built-in ones need no file', () => {
  expect(planned(typography('Arial', ['400']), 'en-US').slice(0, 4)).toEqual([
    'Arimo 400',
    'Arimo 700',
    'Arimo 400 italic',
    'Arimo 700 italic',
  ])
  const helvetica = planResumeFonts(typography('Helvetica', ['400', '700']), 'en-US')
  expect(helvetica.typography.body.fontFamily).toEqual(['Helvetica', 'Noto Sans'])
  expect(new Set(helvetica.fonts.map(({ family }) => family))).toEqual(new Set(['Noto Sans']))
  expect(planned(typography('PingFang SC', ['400']), 'zh-CN')).toContain('IBM Plex Serif 400')
})

test.each<[string, ResumeFontWeight[], ResumeFontWeight[]]>([
  ['Noto Sans SC', ['700', '400', '400'], ['400', '700']],
  ['Tinos', ['500'], ['400', '700']],
  ['Anton', ['700'], ['400']],
  ['No such family', [], ['400', '700']],
])('%s in %j is printed in %j', (family, asked, weights) => {
  expect(resolveWeights(family, asked)).toEqual(weights)
})

test('scripts are found in the order of the text, the locale tells the rest', () => {
  const resume = structuredClone(defaultResumeData)
  resume.basics.name = '김'
  resume.summary.content = '经历 ☎️ PMP®'
  expect([...detectScripts(resume)]).toEqual(['hangul', 'han-simplified'])
  resume.summary.content += '🚀'
  expect([...detectScripts(resume)]).toEqual(['hangul', 'han-simplified', 'emoji'])
  expect(hasCjkText(resume)).toBe(true)
  expect(hasCjkText(defaultResumeData)).toBe(false)
  expect(['zh-CN', 'zh-Hant-HK', 'ja', 'en'].map(localeScript)).toEqual([
    'han-simplified',
    'han-traditional',
    'kana',
    undefined,
  ])
})

test('only families that can be printed are offered, each with a file for every weight', () => {
  const offered = selectableFonts.map(({ family }) => family)
  expect(offered.slice(0, 3)).toEqual(['Noto Sans SC', 'Noto Serif SC', 'ZCOOL QingKe HuangYou'])
  expect(offered).not.toContain('SimSun')
  expect(fontDisplayName('Noto Sans TC')).toBe('思源黑体（繁中）')
  expect(fontFile('Noto Sans SC', '700', true)).toBe('/resume-fonts/noto-sans-sc-700.ttf')
  expect(fontFile('Noto Sans SC', '900')).toMatch(
    /^https:.*\/@expo-google-fonts\/noto-sans-sc\/900Black\/NotoSansSC_900Black\.ttf$/,
  )
  expect(fontFile('IBM Plex Serif', '500', true)).toMatch(
    /500Medium_Italic\/IBMPlexSerif_500Medium_Italic\.ttf$/,
  )
  expect(findFont('Times New Roman')?.type).toBe('standard')
})
