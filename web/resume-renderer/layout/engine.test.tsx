import { expect, test } from 'vitest'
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
