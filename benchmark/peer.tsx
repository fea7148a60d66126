/** The same drawing, handed to @react-pdf/renderer. */
import { Document, Font, Image, Link, Page, Path, Svg, Text, View, pdf } from '@react-pdf/renderer'
import { type ReactNode, createElement } from 'react'
import type { ResumeDocument } from '@/web/model/resume/document'
import { normalizeResume } from '@/web/model/resume/normalize'
import { type HostNode, renderElementTree } from '@/web/resume-renderer/drawing/element-tree'
import { loadIconSet } from '@/web/resume-renderer/drawing/icons'
import { type StyleList, mergeStyle } from '@/web/resume-renderer/drawing/style'
import { planResumeFonts } from '@/web/resume-renderer/fonts/plan'
import { ResumeRoot } from '@/web/resume-renderer/templates/ResumeRoot'

const fonts = [400, 700].flatMap((fontWeight) =>
  (['normal', 'italic'] as const).map((fontStyle) => ({
    src: `/resume-fonts/noto-sans-sc-${fontWeight}.ttf`,
    fontWeight,
    fontStyle,
  })),
)
Font.register({ family: 'Noto Sans SC', fonts })
Font.registerHyphenationCallback((word) => Array.from(word))

const kinds = { Document, Page, View, Text, Link, Image, Svg } as const

function peerElement(node: HostNode, key: number): ReactNode {
  if (node.type === '#text') return node.text
  const { style, content, ...props } = node.props
  const paths = [...String(content ?? '').matchAll(/<path fill="([^"]*)"[^>]* d="([^"]*)"/g)]
  const children = paths.length
    ? paths.map(([, fill = '', d = ''], index) => <Path key={index} fill={fill} d={d} />)
    : node.children.map(peerElement)
  const plain = { ...mergeStyle(style as StyleList) }
  if (plain.fontFamily) plain.fontFamily = 'Noto Sans SC'
  return createElement(
    kinds[node.type] as never,
    { ...props, key, style: plain } as never,
    children,
  )
}

async function render(document: ResumeDocument) {
  await loadIconSet()
  const data = normalizeResume(document)
  const { typography } = planResumeFonts(data.metadata.typography, data.metadata.page.locale, true)
  const [root] = renderElementTree(<ResumeRoot data={data} typography={typography} />)
  const blob = await pdf(peerElement(root as HostNode, 0) as never).toBlob()
  const text = await blob.text()
  return { pages: Number(/\/Count (\d+)/.exec(text)?.[1]), size: blob.size }
}

self.addEventListener('message', ({ data }: MessageEvent<ResumeDocument>) => {
  render(data).then(
    (result) => self.postMessage(result, {}),
    (error: unknown) => self.postMessage({ error: String(error) }, {}),
  )
})
