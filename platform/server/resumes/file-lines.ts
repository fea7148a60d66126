import { linesOfDocx } from './docx-lines'
import { linesOfHtml } from './html-lines'
import { linesOfPages } from './pages/best-way'
import { readPages } from './pages/read-pages'
import { findPictureReader } from './pictures'
import { linesOfRtf } from './rtf-lines'
import { linesOfText, type TextLine } from './text-line'

/** Some thirty pages. */
const MOST_LETTERS = 60_000

const UNCLEAR = '扫描件或图片不够清楚，请换一份清楚的，或上传文字版简历'
const NO_TEXT = '没有读到文字：扫描件和图片暂时无法解析，请上传文字版简历'

/** What stands in an uploaded résumé. Throws a text for the user when nothing can be read. */
export async function readFileLines(bytes: Uint8Array): Promise<TextLine[]> {
  const read = (await pictureReaderOf(bytes)) ?? readerOf(bytes)
  if (!read) throw new Error('暂不支持这种文件，请上传 PDF、Word、TXT 或 Markdown')
  const lines = await read(bytes).catch((cause: unknown) => {
    throw new Error('文件已损坏或受密码保护，请重新导出后上传', { cause })
  })
  if (lines.length === 0) throw new Error((await findPictureReader()) ? UNCLEAR : NO_TEXT)
  const letters = lines.reduce((sum, { text }) => sum + text.length, 0)
  if (letters > MOST_LETTERS) throw new Error('文件内容过长，不像一份简历，请检查后重新上传')
  return lines
}

/** PNG, JPEG and WebP. */
const PICTURE = /^(\x89PNG|\xFF\xD8\xFF|RIFF[^]{4}WEBP)/

async function pictureReaderOf(bytes: Uint8Array): Promise<Reader | undefined> {
  const start = new TextDecoder('latin1').decode(bytes.subarray(0, 12))
  const pictures = PICTURE.test(start) ? await findPictureReader() : null
  return pictures ? async (file) => linesOfPages([await pictures.pageOfPicture(file)]) : undefined
}

type Reader = (bytes: Uint8Array) => Promise<TextLine[]>

/** Words marked one by one stand in a list. */
const withoutMarkdown = (text: string) =>
  text
    .replace(/` +`/g, '、')
    .replace(/^(\s*[-*+] +)\[[ x]\] /gm, '$1')
    .replace(/^#+\s*|^>\s+|\*\*|`/gm, '')
    .replace(/^([*_])(?=\S)(.*\S)\1$/gm, '$2')

/** Files are often named otherwise than they were saved: what they begin with tells. */
function readerOf(bytes: Uint8Array): Reader | undefined {
  const start = new TextDecoder('latin1').decode(bytes.subarray(0, 1024))
  if (start.includes('%PDF-')) return async (pdf) => linesOfPages(await readPages(pdf))
  if (start.startsWith('PK')) return async (zip) => linesOfDocx(zip)
  if (start.startsWith('\xD0\xCF\x11\xE0')) return linesOfWord97
  if (start.startsWith('{\\rtf')) {
    return async (rtf) => linesOfRtf(new TextDecoder('latin1').decode(rtf))
  }
  const text = decode(bytes)
  if (text === null) return undefined
  if (/^\s*<(!doctype html|html|\?xml|head|body)/i.test(text)) return async () => linesOfHtml(text)
  return async () => linesOfText(withoutMarkdown(text))
}

/** Chinese text files come in several encodings; null when it is no text at all. */
function decode(bytes: Uint8Array): string | null {
  const encodings = bytes[0] === 0xff && bytes[1] === 0xfe ? ['utf-16le'] : ['utf-8', 'gb18030']
  for (const encoding of encodings) {
    try {
      const text = new TextDecoder(encoding, { fatal: true }).decode(bytes)
      return text.includes('\0') ? null : text
    } catch {
      // It may be written in the next one.
    }
  }
  return null
}

async function linesOfWord97(bytes: Uint8Array): Promise<TextLine[]> {
  const { default: WordExtractor } = await import('word-extractor')
  const file = await new WordExtractor().extract(Buffer.from(bytes))
  const boxes = file.getTextboxes({ includeHeadersAndFooters: false })
  return linesOfText([file.getHeaders(), file.getBody(), boxes].join('\n'))
}
