import { readFile, stat } from 'node:fs/promises'
import { createRequire } from 'node:module'
import { dirname, extname, join, sep } from 'node:path'
import type { ToolOutcome } from './tools'

const LARGEST_FILE = 20 * 1024 * 1024
const PIECE_LENGTH = 16_000

const textFiles = ['.txt', '.md', '.markdown', '.csv', '.json', '.html', '.htm', '.log']
const pictures: Record<string, string> = {
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.jpeg': 'image/jpeg',
  '.webp': 'image/webp',
}

function decode(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder('gb18030').decode(bytes)
  }
}

/** Loaded on first use: most turns read no PDF. */
async function openPdf(bytes: Uint8Array) {
  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  const folder = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'))
  return getDocument({
    data: new Uint8Array(bytes),
    verbosity: 0,
    isEvalSupported: false,
    // Chinese files often name a character table instead of carrying one.
    cMapUrl: join(folder, 'cmaps') + sep,
    cMapPacked: true,
    standardFontDataUrl: join(folder, 'standard_fonts') + sep,
  }).promise
}

async function readPdf(bytes: Uint8Array, from: number): Promise<string> {
  const pdf = await openPdf(bytes)
  try {
    const pages: string[] = []
    let number = from
    for (; number <= pdf.numPages && pages.join('').length < PIECE_LENGTH; number++) {
      const { items } = await (await pdf.getPage(number)).getTextContent()
      const text = items.map((item) => ('str' in item ? item.str + (item.hasEOL ? '\n' : '') : ''))
      pages.push(`--- 第 ${number} 页 ---\n${text.join('')}`)
    }
    const hasText = pages.some((page) => /---\n[^]*\S/.test(page))
    return [
      `共 ${pdf.numPages} 页`,
      ...pages,
      number <= pdf.numPages && `nextPage=${number}`,
      !hasText && '这些页没有文字，可能是扫描件；请用户提供文字版或说明内容。',
    ]
      .filter(Boolean)
      .join('\n')
  } finally {
    await pdf.destroy()
  }
}

function readText(bytes: Uint8Array, offset: number): string {
  const text = decode(bytes)
  const end = offset + PIECE_LENGTH
  return text.slice(offset, end) + (end < text.length ? `\nnextOffset=${end}` : '')
}

/** Which file, and from where on: a page of a PDF, a place in a text. */
export interface MaterialRequest {
  path: string
  name: string
  page: number
  offset: number
}
export type ReadMaterial = (request: MaterialRequest) => Promise<ToolOutcome | string>

/** What the agent is told of a file of the user's. */
export const readMaterial: ReadMaterial = async ({ path, name, page, offset }) => {
  const { size } = await stat(path)
  if (size > LARGEST_FILE) return { text: '文件超过 20MB，无法读取', isError: true }
  const kind = extname(name).toLowerCase()
  const bytes = await readFile(path)
  if (kind === '.pdf') return readPdf(bytes, page)
  if (textFiles.includes(kind)) return readText(bytes, offset)
  const mediaType = pictures[kind]
  if (mediaType) {
    return { text: '图片见下一条消息', image: { data: bytes.toString('base64'), mediaType } }
  }
  return { text: `暂时不能读取 ${kind || '这种'} 文件，请用户提供 PDF 或文字版`, isError: true }
}
