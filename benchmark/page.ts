import type { ResumeDocument } from '@/web/model/resume/document'
import { createResumeRenderClient } from '@/web/resume-renderer'
import { chineseResume } from '@/web/resume-renderer/testing/sample-resumes'

/** A plain Chinese résumé of one page, or of three with its work told again and again. */
function resume(pages: 1 | 3): ResumeDocument {
  const data = chineseResume()
  const { metadata, sections } = data
  data.picture.hidden = true
  metadata.template = 'onyx'
  for (const text of [metadata.typography.body, metadata.typography.heading]) {
    Object.assign(text, { fontFamily: 'Noto Sans SC', fontWeights: ['400', '700'] })
  }
  metadata.layout.pages = [{ fullWidth: true, main: ['summary', 'experience'], sidebar: [] }]
  const copies = pages === 1 ? 1 : 8
  sections.experience.items = Array.from({ length: copies }, (_, copy) =>
    sections.experience.items.map((item) => ({ ...item, id: `${item.id}-${copy}` })),
  ).flat()
  return data
}

interface Renderer {
  render(document: ResumeDocument): Promise<{ pages: number }>
  close(): void
}

const renderers: Record<'ours' | 'peer', () => Renderer> = {
  ours() {
    const client = createResumeRenderClient()
    return {
      async render(document) {
        const { pageMap } = await client.render(document)
        return { pages: pageMap.pages.length }
      },
      close: () => client.close(),
    }
  },
  peer() {
    const worker = new Worker(new URL('./peer.tsx', import.meta.url), { type: 'module' })
    return {
      render: (document) =>
        new Promise((resolve, reject) => {
          worker.addEventListener(
            'message',
            ({ data }: MessageEvent<{ pages: number; error?: string }>) => {
              if (data.error) reject(new Error(data.error))
              else resolve(data)
            },
            { once: true },
          )
          worker.postMessage(document, [])
        }),
      close: () => worker.terminate(),
    }
  },
}

let unique = 0
/** A résumé that no cache knows: another number in the same place. */
function changed(document: ResumeDocument, typed = ''): ResumeDocument {
  unique += 1
  const copy = structuredClone(document)
  copy.basics.headline = `前端开发工程师 ${1000 + unique}${typed}`
  return copy
}

/** Characters that the résumé has not used, each new when it is typed. */
const rare = Array.from('鹤鲸橘鳞犀麒羚雀鸢鹭隼鹰獭狸貂鲤鹏鹃鲈蝉')

/** What is measured, each a few renders of the same kind. */
async function prepare(name: keyof typeof renderers) {
  const one = resume(1)
  const three = resume(3)
  const renderer = renderers[name]()
  const { pages } = await renderer.render(changed(one))
  const { pages: morePages } = await renderer.render(changed(three))
  const renders = async (count: number, document: ResumeDocument, typed?: () => string) => {
    for (let index = 0; index < count; index += 1) {
      await renderer.render(changed(document, typed?.()))
    }
  }
  await renders(10, one)
  return {
    pages: `${pages} and ${morePages}`,
    async cold() {
      const another = renderers[name]()
      await another.render(changed(one))
      another.close()
    },
    warm: (count: number) => renders(count, one),
    warmThree: (count: number) => renders(count, three),
    known: (count: number) => renders(count, one, () => '工'),
    fresh: (count: number) => renders(count, one, () => rare.pop() ?? ''),
  }
}

Object.assign(globalThis, { prepare })
