import { expect, test } from 'vitest'
import { Document, Image, Page, Text, View } from '@/web/resume-renderer/drawing/primitives'
import { drawPdf } from '@/web/resume-renderer/testing/draw-pdf'
import type { LaidOutBox, Layout } from './engine-nodes'
import { boxesOf } from './page-map'

const linesOf = ({ pages }: Layout) =>
  pages.map((page) => boxesOf(page).flatMap(({ textContent }) => textContent ?? []))

const filler = (height: number) => <View style={{ height }} />

test('a Chinese page says what it shows, and where', async () => {
  const { pdf, layout, pageMap, warnings, metrics } = await drawPdf(({ body }) => (
    <Document title={HALF}>
      <Page style={{ padding: 36, fontFamily: body.fontFamily }}>
        <View data-resume-node="page-1/main/section-skills">
          <Text style={{ fontSize: 24, fontStyle: 'italic' }}>
            陈晓岚{HALF}Chen{'\t'}Xiaolan’s
          </Text>
        </View>
      </Page>
    </Document>
  ))
  expect(warnings).toEqual([])
  expect(linesOf(layout)).toEqual([["陈晓岚 Chen Xiaolan's"]])
  expect(pageMap.nodes).toMatchObject([{ kind: 'section', sectionId: 'skills', page: 0, x: 36 }])
  expect(metrics.passes).toBe(1)
  const fonts = new TextDecoder('latin1').decode(pdf).match(/FontName \S+/g)
  expect(fonts).toEqual([expect.stringMatching(/^FontName \/[A-Z]{6}\+NotoSansSC-Italic$/)])
})

test("a letter that no loaded font has is printed with the engine's own", async () => {
  const { pdf, layout, warnings } = await drawPdf(() => (
    <Document>
      <Page>
        <Text>Ꞓ</Text>
      </Page>
    </Document>
  ))
  expect([warnings, linesOf(layout)]).toEqual([[], [['Ꞓ']]])
  expect(new TextDecoder('latin1').decode(pdf)).toMatch(/FontName \S+NotoSans\b/)
})

test('a long Chinese text in a row stays on the paper', async () => {
  const { layout } = await drawPdf(({ body }) => (
    <Document>
      <Page style={{ padding: 36, fontSize: 12, fontFamily: body.fontFamily }}>
        <View style={{ flexDirection: 'row' }}>
          <Text>{'岚舟科技有限公司'.repeat(10)}</Text>
        </View>
      </Page>
    </Document>
  ))
  expect(linesOf(layout)[0]).toHaveLength(2)
})

test('a long e-mail address breaks at its sign, and is never hyphenated', async () => {
  const address = 'zhang.xiaoming.2027.internationalization@mails.jiangzhou.example'
  const { layout } = await drawPdf(({ body }) => (
    <Document hyphenation="auto" language="en-US">
      <Page style={{ padding: 36, fontSize: 10, fontFamily: body.fontFamily }}>
        <View style={{ width: 250 }}>
          <Text>{address}</Text>
        </View>
      </Page>
    </Document>
  ))
  const lines = ['zhang.xiaoming.2027.internationalization@', 'mails.jiangzhou.example']
  expect(linesOf(layout)).toEqual([lines])
})

test('a section that was printed before is printed as it is drawn now', async () => {
  const boxesWith = async (text: string, size: number, above = 0) => {
    const { layout, pageMap } = await drawPdf(() => (
      <Document>
        <Page style={{ fontSize: size }}>
          {filler(above)}
          <View data-resume-node="p/section-skills">
            <Text>Skills</Text>
            <Text style={{ fontSize: '2em' }}>{text}</Text>
          </View>
        </Page>
      </Document>
    ))
    const { y, height } = pageMap.nodes[0] ?? { y: 0, height: 0 }
    return [...linesOf(layout).flat(), y, Math.round(height / size)]
  }
  expect(await boxesWith('Go', 10)).toEqual(['Skills', 'Go', 0, 4])
  expect(await boxesWith('Go', 10, 50)).toEqual(['Skills', 'Go', 50, 4])
  expect(await boxesWith('Rust', 10)).toEqual(['Skills', 'Rust', 0, 4])
  expect(await boxesWith('Rust', 20)).toEqual(['Skills', 'Rust', 0, 4])
})

test.each([
  ['short', 'First line', 1],
  ['long', `A line${' as long as the paper'.repeat(5)}`, 2],
])('a bullet at the foot of a page moves on with its %s text', async (_, line, passes) => {
  const { layout, metrics } = await drawPdf(() => (
    <Document>
      <Page style={{ padding: 36, fontSize: 10 }}>
        {filler(750)}
        <View data-resume-list-item style={{ flexDirection: 'row', columnGap: 4 }}>
          <View data-resume-list-marker>
            <Text>•</Text>
          </View>
          <View data-resume-list-content style={{ flex: 1 }}>
            <Text>{`${line}\n${line}\n${line}`}</Text>
          </View>
        </View>
      </Page>
    </Document>
  ))
  expect(linesOf(layout)).toEqual([[], ['•', line, line, line]])
  expect(metrics.passes).toBe(passes)
})

test('a heading never stands alone, and a long section is on the map of each of its pages', async () => {
  const { layout, pageMap } = await drawPdf(() => (
    <Document>
      <Page style={{ padding: 36, fontSize: 10 }}>
        {filler(752)}
        <View data-resume-node="p/section-awards">
          <View data-resume-node="p/section-awards/section-heading">
            <Text>Awards</Text>
          </View>
          {Array.from({ length: 70 }, (_, index) => (
            <Text key={index}>{`Award ${index}`}</Text>
          ))}
        </View>
      </Page>
    </Document>
  ))
  const [first, second] = linesOf(layout)
  expect(first).toEqual([])
  expect(second?.slice(0, 2)).toEqual(['Awards', 'Award 0'])
  expect(pageMap.nodes.map(({ kind, page }) => `${kind} ${page}`)).toEqual([
    'section 1',
    'section 2',
  ])
})

test('an entry that moves takes its section along, and both share the next page', async () => {
  const section = 'p/section-experience'
  const entry = `${section}/section-items/item-1`
  const { layout, metrics } = await drawPdf(() => (
    <Document>
      <Page style={{ padding: 36, fontSize: 10 }}>
        {filler(735)}
        <View data-resume-node={section}>
          <Text data-resume-node={`${section}/section-heading`}>Experience</Text>
          <View data-resume-node={entry}>
            <View
              data-resume-node={`${entry}/item-header`}
              style={{ flexDirection: 'row', justifyContent: 'space-between' }}
            >
              <Text data-resume-node={`${entry}/item-header/field-company`}>Company</Text>
              <Text>Hangzhou</Text>
            </View>
            <Text data-resume-node={`${entry}/field-description`}>{'What\nI\ndid'}</Text>
          </View>
        </View>
      </Page>
    </Document>
  ))
  expect(linesOf(layout)).toEqual([[], ['Experience', 'Company', 'Hangzhou', 'What', 'I', 'did']])
  expect(metrics.passes).toBe(1)
})

test('a mark beside an entry moves on with it', async () => {
  const entry = 'p/section-experience/section-items/item-1'
  const { layout } = await drawPdf(() => (
    <Document>
      <Page style={{ padding: 36, fontSize: 10 }}>
        {filler(740)}
        <View style={{ flexDirection: 'row' }}>
          <View style={{ width: 9, height: 9, backgroundColor: 'teal' }} />
          <View data-resume-node={entry} style={{ flex: 1 }}>
            <Text data-resume-node={`${entry}/item-header`}>Company</Text>
            <Text>{'What\nI\ndid'}</Text>
          </View>
        </View>
      </Page>
    </Document>
  ))
  const marks = layout.pages.map((page) => boxesOf(page).filter(({ width }) => width === 9).length)
  expect(marks).toEqual([0, 1])
})

test('what asks to be kept whole splits when no page can hold it', async () => {
  const { layout } = await drawPdf(() => (
    <Document>
      <Page style={{ padding: 36, fontSize: 10 }}>
        <Text>Before</Text>
        <View wrap={false}>
          {Array.from({ length: 80 }, (_, index) => (
            <Text key={index}>{`Line ${index}`}</Text>
          ))}
        </View>
        <Text>After</Text>
      </Page>
    </Document>
  ))
  const pages = linesOf(layout)
  expect(pages).toHaveLength(2)
  expect(pages[0]?.slice(0, 2)).toEqual(['Before', 'Line 0'])
  expect(pages[1]?.at(-1)).toBe('After')
})

test.each([
  [970.2, 1031],
  [200, 841.89],
])('a free-form page with %s points of content is %s high', async (content, height) => {
  const { layout, metrics } = await drawPdf(() => (
    <Document>
      <Page
        size={{ width: 595.28 }}
        style={{ padding: 30, flexDirection: 'row', borderTopWidth: 6 }}
      >
        <View
          fixed
          style={{ position: 'absolute', top: 0, bottom: 0, width: 90, backgroundColor: 'teal' }}
        />
        <View fixed style={{ height: 0 }} />
        <View style={{ width: 100, height: content }} />
        <View break style={{ flex: 1 }}>
          <Text>Side by side</Text>
        </View>
      </Page>
    </Document>
  ))
  expect(layout.pages.map((page) => page.height)).toEqual([height])
  expect(metrics.passes).toBe(2)
})

test('a photo fills its frame, centred and clipped; one that is refused is left out', async () => {
  const photo = `data:image/png;base64,${PNG_400_BY_200}`
  const { layout, warnings } = await drawPdf(() => (
    <Document>
      <Page>
        <Image src={photo} style={{ width: 80, height: 80, objectFit: 'cover' }} />
        <Image src="https://photos.example/refused.png" style={{ width: 50, height: 50 }} />
      </Page>
    </Document>
  ))
  const pictures = layout.pages.flatMap(boxesOf).filter(isPicture)
  expect(pictures).toMatchObject([{ x: -40, y: 0, width: 160, height: 80 }])
  expect(warnings).toEqual(['Picture https://photos.example/refused.png: HTTP 404'])
})

/** An emoji whose second half was cut off. */
const HALF = '\uD83D'

const isPicture = ({ nodeType }: LaidOutBox) => nodeType === 'Image'

const PNG_400_BY_200 =
  'iVBORw0KGgoAAAANSUhEUgAAAZAAAADIAQMAAAD82yWhAAAAA1BMVEUggMA/0CHBAAAAIUlEQVR42u3BMQEAAADCoPVPbQ0PoAAAAAAAAAAAAIAXAyfYAAE0AXGJAAAAAElFTkSuQmCC'
