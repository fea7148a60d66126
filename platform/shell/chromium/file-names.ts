/** File systems allow 255 bytes, of which a Chinese character takes three. */
const LONGEST = 78

const decodings: ((text: string) => string)[] = [
  (text) => decodeURIComponent(text),
  (text) => new TextDecoder('utf-8', { fatal: true }).decode(bytesOf(text)),
  (text) => new TextDecoder('gb18030', { fatal: true }).decode(bytesOf(text)),
]

/** Headers come with one character for each byte. */
const bytesOf = (text: string) => Buffer.from(text, 'latin1')

/** Sites write names in whatever way their makers knew. */
function decode(text: string): string {
  for (const decoding of decodings) {
    try {
      const read = decoding(text)
      if (read !== text) return read
    } catch {
      // It is written in another way.
    }
  }
  return text
}

/** The name that a site gives a file in its answer, as it stands there. */
function namedIn(disposition: string): string {
  const [, charset = '', packed] =
    /filename\*\s*=\s*([\w-]*)'[^']*'([^;]+)/i.exec(disposition) ?? []
  if (packed) return /^(utf-?8)?$/i.test(charset) ? decode(packed) : decode(unescaped(packed))
  const [, quoted, plain] = /filename\s*=\s*(?:"((?:\\.|[^"])*)"|([^;]+))/i.exec(disposition) ?? []
  return decode(quoted?.replace(/\\(["\\])/g, '$1') ?? plain?.trim() ?? '')
}

const unescaped = (text: string) =>
  text.replace(/%([\da-f]{2})/gi, (_, code: string) => String.fromCharCode(parseInt(code, 16)))

/** A plain name of one file, whatever its site would have it be. */
export function plainName(name: string): string {
  const [last = ''] = name.split(/[/\\]/).slice(-1)
  const plain = last
    .replace(/\p{C}/gu, '')
    .replace(/[<>:"|?*]/g, '_')
    .replace(/^[\s.]+|[\s.]+$/g, '')
  const ending = /\.[^.]{1,10}$/.exec(plain)?.[0] ?? ''
  const stem = plain.slice(0, plain.length - ending.length)
  return `${stem.slice(0, LONGEST)}${ending}` || '下载的文件'
}

/** Where the site itself says none, `linked` has the one of the link that led there. */
export function fileNameOf(
  { url, disposition }: { url: string; disposition: string },
  linked = { url: '', name: '' },
): string {
  const name = namedIn(disposition) || (linked.url === url && linked.name)
  return plainName(name || decode(new URL(url).pathname))
}
