import { afterEach, expect, test, vi } from 'vitest'
import type { ResumeDocument } from '@/web/model/resume/document'
import type { RenderReply } from './messages'
import { createRequestQueue } from './requests'
import { fetchInstalled } from './testing/draw-pdf'
import { chineseResume, englishResume } from './testing/sample-resumes'

afterEach(() => {
  vi.unstubAllGlobals()
})

/** Posts all documents at once, as a page might. */
async function answersTo(...documents: ResumeDocument[]) {
  const replies: RenderReply[] = []
  await new Promise<void>((resolve) => {
    const receive = createRequestQueue((reply) => {
      if (replies.push(reply) === documents.length) resolve()
    })
    for (const [id, document] of documents.entries()) {
      receive({ id, json: JSON.stringify(document) })
    }
  })
  return replies
}

test('requests are answered in turn; a broken document harms no other', async () => {
  vi.stubGlobal('fetch', fetchInstalled)
  const broken = { ...chineseResume(), basics: null } as never
  const [refused, printed] = await answersTo(broken, chineseResume())
  expect(refused).toEqual({ id: 0, error: expect.stringContaining('简历内容有误') })
  if (!printed || 'error' in printed) throw new Error(printed?.error)
  expect(new TextDecoder().decode(printed.buffer.slice(0, 5))).toBe('%PDF-')
  expect(Object.keys(printed.metrics)).toHaveLength(8)
  const { nodes } = printed.pageMap
  expect(nodes.filter(({ kind }) => kind === 'header')).toHaveLength(1)
  expect(nodes).toContainEqual(
    expect.objectContaining({ kind: 'item', sectionId: 'experience', itemId: 'experience-1' }),
  )
})

test('characters that no font has are left out and named, those of rare names are printed', async () => {
  vi.stubGlobal('fetch', fetchInstalled)
  const [drawn, unknown] = [chineseResume(), chineseResume()]
  drawn.basics.headline = '➤ 前端 ☐ ✘ ∙ ∼ ✆ ✎ 开发 \uF0D8 实习'
  unknown.basics.name = '𠮷田'
  unknown.summary.content = '<p>蒙古文 <b>ᠠ</b> 🚀👩‍💻 字母 🚀👩‍💻 ☎️</p>'
  expect(await answersTo(drawn, unknown)).toMatchObject([
    { leftOut: [] },
    { leftOut: ['ᠠ', '🚀👩‍💻'] },
  ])
})

test('a font that fails is named, and fetched again by the next render', async () => {
  const resume = englishResume()
  resume.metadata.typography.body.fontFamily = 'Noto Sans'
  vi.stubGlobal('fetch', async (address: string) =>
    address.endsWith('/noto-sans-400.ttf')
      ? new Response(null, { status: 404 })
      : fetchInstalled(address),
  )
  const [failed] = await answersTo(resume)
  expect(failed).toEqual({
    id: 0,
    error: 'Fonts could not be loaded: Noto Sans. Retry the export.',
  })
  vi.stubGlobal('fetch', fetchInstalled)
  expect(await answersTo(resume)).toMatchObject([{ metrics: {} }])
})
