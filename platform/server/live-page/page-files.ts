import type { Session } from '@/platform/chromium/protocol'
import { mirrorCall, type PageLine, type WantedFile } from './page-line'

/** Larger ones would keep everything else waiting, and are made lighter. */
const LIGHT = 100_000
const HEAVIEST = 10_000_000
/** The style sheet that every mirrored page has for what other sheets show. */
const SHEET_ID = 2_000_000_000
const [CHANGE, MUTATION, RULES] = [3, 0, 8]

/** Within an event as text, where quotes are escaped. */
const FACE = /@font-face\s*\{[^}]*\}/g
/** Stands for a style sheet of which the recorder can tell nothing. */
const SOURCE = /"@source \\"([^"\\]+)\\";"/g
const IMPORT = /@import[^;]+;/g
const ADDRESS = /url\((\\"|'|)(https?:(?:(?!\\"|['")]).)+)\1\)/g

interface SheetFile {
  /** Stands for the picture in the style sheets. */
  property: string
  /** The fonts that it holds, each as a rule. */
  faces: Set<string>
  isSent: boolean
}

interface ResourceTree {
  frame: { id: string }
  resources: { url: string; mimeType: string; contentSize?: number; failed?: boolean }[]
}

/**
 * What one page has loaded, read from its browser: the site would show another captcha to whoever asks
 * again. Pictures and fonts of style sheets follow in a sheet of their own once the page has them.
 */
export class PageFiles {
  #sheetFiles = new Map<string, SheetFile>()

  constructor(
    readonly session: Session,
    readonly ask: PageLine['ask'],
    readonly tell: (event: object) => void,
  ) {}

  /** The event, as text, with whole style sheets and without the addresses in them. */
  async complete(event: string): Promise<string> {
    const sheets = await Promise.all(
      Array.from(event.matchAll(SOURCE), async ([, address]) => {
        const source = await this.#readSheet(address!)
        return JSON.stringify(source?.replace(IMPORT, '') ?? '')
      }),
    )
    return this.#withoutAddresses(event.replace(SOURCE, () => sheets.shift()!))
  }

  #withoutAddresses(event: string): string {
    if (!event.includes('url(')) return event
    return event
      .replace(FACE, (face) => {
        // One that brings its font along needs no other.
        if (face.includes('url(data:') || face.includes('url(\\"data:')) {
          return face.replace(ADDRESS, 'url(data:,)')
        }
        const rule = JSON.parse(`"${face}"`) as string
        for (const [, , address] of face.matchAll(ADDRESS)) this.#note(address!).faces.add(rule)
        return ''
      })
      .replace(
        ADDRESS,
        (_, _quote, address: string) => `var(${this.#note(address).property}, none)`,
      )
  }

  #note(address: string): SheetFile {
    const known = this.#sheetFiles.get(address)
    if (known) return known
    const property = `--file-${this.#sheetFiles.size + 1}`
    const file: SheetFile = { property, faces: new Set(), isSent: false }
    this.#sheetFiles.set(address, file)
    return file
  }

  /** Hands over what has arrived in the page. */
  async deliver(wanted: readonly WantedFile[]): Promise<void> {
    const waiting = [...this.#sheetFiles].filter(([, { isSent }]) => !isSent)
    if (wanted.length === 0 && waiting.length === 0) return
    const { frameTree } = await this.session.send('Page.getResourceTree')
    const { frame, resources } = frameTree as ResourceTree
    const loaded = new Map(resources.filter(({ failed }) => !failed).map((one) => [one.url, one]))
    const read = (address: string) => this.#read(frame.id, loaded.get(address), address)

    await Promise.all([
      ...wanted.map(async ({ id, name, address }) => {
        const value = await read(address)
        if (value === null) return
        const attributes = [{ id, attributes: { [name]: value } }]
        const data = { source: MUTATION, texts: [], removes: [], adds: [], attributes }
        this.tell({ type: CHANGE, data })
      }),
      ...waiting.map(async ([address, file]) => {
        if (!loaded.has(address) || file.isSent) return
        file.isSent = true
        const isFont = file.faces.size > 0
        const content = await (isFont ? this.#readFont(address) : read(address))
        if (content !== null) this.#addToSheet(address, file, content)
      }),
    ])
  }

  #addToSheet(address: string, { property, faces }: SheetFile, content: string): void {
    const rules =
      faces.size > 0
        ? [...faces].map((face) => face.replaceAll(address, content))
        : [`:root { ${property}: url(${content}) }`]
    const adds = rules.map((rule) => ({ rule }))
    this.tell({ type: CHANGE, data: { source: RULES, id: SHEET_ID, adds } })
  }

  async #content(frameId: string, url: string) {
    const reply = await this.session
      .send('Page.getResourceContent', { frameId, url })
      .catch(() => null)
    return reply as { content: string; base64Encoded: boolean } | null
  }

  async #read(
    frameId: string,
    resource: ResourceTree['resources'][number] | undefined,
    url: string,
  ): Promise<string | null> {
    const file = await this.#content(frameId, url)
    if (!file || file.content.length > HEAVIEST) return null
    const { content, base64Encoded } = file
    const bytes = base64Encoded ? content : Buffer.from(content).toString('base64')
    const address = `data:${resource?.mimeType || 'image/png'};base64,${bytes}`
    if (bytes.length < LIGHT || !base64Encoded) return address
    return (await this.ask(mirrorCall('lighten', address)).catch(() => null)) as string | null
  }

  /** The browser doesn't keep what a font was made of; the page fetches it out of its cache. */
  async #readFont(address: string): Promise<string | null> {
    return (await this.ask(mirrorCall('readFont', address)).catch(() => null)) as string | null
  }

  async #readSheet(address: string): Promise<string | null> {
    const { frameTree } = await this.session.send('Page.getFrameTree')
    const file = await this.#content((frameTree as ResourceTree).frame.id, address)
    if (!file) return null
    return file.content.replace(
      /url\(\s*(["']?)(?!["']?(?:data:|#))(.*?)\1\s*\)/g,
      (whole, _, path: string) =>
        URL.canParse(path, address) ? `url("${new URL(path, address).href}")` : whole,
    )
  }
}
