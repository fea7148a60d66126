import { expect, test } from 'vitest'
import { renderElementTree } from '@/web/resume-renderer/drawing/element-tree'
import { IconGlyph, loadIconSet } from '@/web/resume-renderer/drawing/icons'
import { Document, Page, Text, View } from '@/web/resume-renderer/drawing/primitives'
import { drawPdf } from '@/web/resume-renderer/testing/draw-pdf'
import type { LaidOutBox } from './engine-nodes'

test('a drawn document becomes a PDF whose boxes say what they show', async () => {
  const { pdf, layout, warnings } = await drawPdf(
    <Document title="简历">
      <Page style={{ padding: 36, fontFamily: ['Noto Sans', 'Noto Sans SC'] }}>
        <View data-resume-node="page-1/header">
          <Text style={{ fontSize: 24 }}>陈晓岚 Chen{'\t'}Xiaolan</Text>
        </View>
      </Page>
    </Document>,
  )
  expect(warnings).toEqual([])
  expect(new TextDecoder().decode(pdf.subarray(0, 5))).toBe('%PDF-')
  const [header] = layout.pages[0]?.elements ?? []
  expect(header?.sourceLocation?.file).toBe('resume-node:page-1/header')
  expect(lines(header)).toEqual(['陈晓岚 Chen Xiaolan'])
})

const lines = (box: LaidOutBox | undefined): unknown[] =>
  box?.nodeType === 'TextLine' ? [box.textContent] : (box?.children ?? []).flatMap(lines)

test('icons are drawn by the names that résumés store', async () => {
  await loadIconSet()
  const [icon] = renderElementTree(
    <IconGlyph name="graduation-cap" size={14} color="rgba(255, 0, 0, 0.5)" />,
  )
  expect(icon).toMatchObject({ type: 'Svg', props: { width: 14, viewBox: '0 0 256 256' } })
  expect(JSON.stringify(icon)).toContain(String.raw`<path fill=\"#ff0000\" fill-opacity=\"0.5\" d=`)
})
