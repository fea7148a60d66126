import { readFile } from 'node:fs/promises'
import { fileURLToPath } from 'node:url'
import type { ReactElement } from 'react'
import { vi } from 'vitest'
import { defaultResumeData } from '@/web/model/resume/blank'
import type { ResumeDocument } from '@/web/model/resume/document'
import {
  COMMON_FONTS,
  LOCAL_FONTS,
  LOCAL_FONTS_PATH,
} from '@/web/resume-renderer/fonts/local-fonts'
import type { ResolvedTypography } from '@/web/resume-renderer/fonts/plan'
import { startLayoutEngine } from '@/web/resume-renderer/layout/engine'
import { layoutResumeDocument } from '@/web/resume-renderer/layout/layout-resume-document'

const packages = fileURLToPath(new URL('../../../node_modules/', import.meta.url))

const fonts = { ...LOCAL_FONTS, ...COMMON_FONTS }

const fetchOutside = globalThis.fetch

// The first test of a file starts the engine and loads whole Chinese fonts.
vi.setConfig({ testTimeout: 30_000 })

/** Answers requests for the files of the build, and for packages of fonts, out of what is installed. */
export const fetchInstalled: typeof fetch = async (input) => {
  const address = input instanceof Request ? input.url : `${input}`
  if (address.startsWith('data:')) return fetchOutside(address)
  const file = address.includes('/fonts/rare/')
    ? `../web/resume-renderer/fonts/rare/${address.split('/').at(-1)}`
    : address.startsWith(LOCAL_FONTS_PATH)
      ? `@expo-google-fonts/${fonts[address.slice(LOCAL_FONTS_PATH.length)]}`
      : address.replace(/^.*\/(node_modules|npm)\//, '')
  try {
    const type = file.endsWith('.wasm') ? 'application/wasm' : 'application/octet-stream'
    return new Response(await readFile(packages + file), { headers: { 'content-type': type } })
  } catch {
    return new Response(null, { status: 404 })
  }
}

type Draw = (typography: ResolvedTypography) => ReactElement

/** Prints what is drawn with the fonts of a Chinese résumé, as the worker does. */
export async function drawPdf(draw: Draw, data: ResumeDocument = chineseResume()) {
  vi.stubGlobal('fetch', fetchInstalled)
  const { outcome, metrics } = await layoutResumeDocument(startLayoutEngine(), { data, draw })
  return { ...outcome, metrics }
}

function chineseResume(): ResumeDocument {
  const resume = structuredClone(defaultResumeData)
  const { metadata } = resume
  metadata.page.locale = 'zh-CN'
  for (const text of [metadata.typography.body, metadata.typography.heading]) {
    text.fontFamily = 'Noto Sans SC'
    text.fontWeights = ['400', '700']
  }
  return resume
}
