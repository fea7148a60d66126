import { createRequire } from 'node:module'
import { dirname, extname, join } from 'node:path'
import { linesOfDocx } from './docx-lines'
import { linesOfPages, type PageText } from './page-lines'
import { linesOfText, type TextLine } from './text-line'

/** Some hundred pages. */
const MOST_LETTERS = 200_000

/** What stands in an uploaded résumé. Throws a text for the user when nothing can be read. */
export async function readFileLines(name: string, bytes: Uint8Array): Promise<TextLine[]> {
  const read = readers[extname(name).toLowerCase()]
  if (!read) throw new Error('暂不支持这种文件，请上传 PDF、Word、TXT 或 Markdown')
  const lines = await read(bytes).catch((cause: unknown) => {
    throw new Error('文件已损坏或受密码保护，请重新导出后上传', { cause })
  })
  if (lines.length === 0)
    throw new Error('没有读到文字：扫描件和图片暂时无法解析，请上传文字版简历')
  const letters = lines.reduce((sum, { text }) => sum + text.length, 0)
  if (letters > MOST_LETTERS) throw new Error('文件内容过长，不像一份简历，请检查后重新上传')
  return lines
}

const readers: Partial<Record<string, (bytes: Uint8Array) => Promise<TextLine[]>>> = {
  '.pdf': readPdf,
  '.doc': readWord,
  '.docx': async (bytes) => linesOfText(linesOfDocx(bytes).join('\n')),
  '.txt': async (bytes) => linesOfText(decode(bytes)),
  '.md': async (bytes) => linesOfText(decode(bytes).replace(/^#+\s*|\*\*|`/gm, '')),
  '.markdown': async (bytes) => linesOfText(decode(bytes).replace(/^#+\s*|\*\*|`/gm, '')),
}

/** Chinese text files come in either encoding. */
function decode(bytes: Uint8Array): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes)
  } catch {
    return new TextDecoder('gb18030').decode(bytes)
  }
}

async function readPdf(bytes: Uint8Array): Promise<TextLine[]> {
  const { getDocument } = await import('pdfjs-dist/legacy/build/pdf.mjs')
  const folder = dirname(createRequire(import.meta.url).resolve('pdfjs-dist/package.json'))
  const loading = getDocument({
    // The reader takes the bytes away from whoever hands them over.
    data: new Uint8Array(bytes),
    cMapUrl: join(folder, 'cmaps/'),
    cMapPacked: true,
    standardFontDataUrl: join(folder, 'standard_fonts/'),
    verbosity: 0,
  })
  try {
    const file = await loading.promise
    const pages: PageText[][] = []
    for (let number = 1; number <= Math.min(file.numPages, 20); number++) {
      const page = await file.getPage(number)
      const { height } = page.getViewport({ scale: 1 })
      const { items } = await page.getTextContent()
      const runs = items.flatMap((item): PageText[] => {
        if (!('str' in item)) return []
        const [, , skew = 0, size = 0, x = 0, y = 0] = item.transform as number[]
        const letters = Math.hypot(skew, size)
        return [{ text: item.str, x, y: height - y, width: item.width, size: letters }]
      })
      pages.push(runs)
    }
    return linesOfPages(pages)
  } finally {
    await loading.destroy()
  }
}

async function readWord(bytes: Uint8Array): Promise<TextLine[]> {
  const { default: WordExtractor } = await import('word-extractor')
  const file = await new WordExtractor().extract(Buffer.from(bytes))
  const boxes = file.getTextboxes({ includeHeadersAndFooters: false })
  return linesOfText([file.getHeaders(), file.getBody(), boxes].join('\n'))
}
