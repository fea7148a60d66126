import { afterAll, beforeAll, expect, test } from 'vitest'
import { recordingScript } from '@/platform/page-recorder'
import { ChromiumShell } from '@/platform/shell/chromium/shell'
import { openRealPages, type RealPages } from '@/src/main/browser/testing-pages'

let site: RealPages
beforeAll(async () => void (site = await openRealPages(ChromiumShell)), 60_000)
afterAll(() => site.end(), 20_000)

const FORM = `<input id=date><input id=chosen type=checkbox><select id=city><option>北京<option>上海</select>
<input id=shown><input id=password type=password
oninput="shown.value = value; shown.setAttribute('value', value)"><div id=host><template shadowrootmode=open><textarea></textarea></template></div>
<input id=resume type=file>`

test('a rule is recorded whole where Chromium forgets a part of it', async () => {
  const sheet = (name: string) =>
    `/* {} */ @media all { .${name} { margin: var(--gap); margin-top: 2px } } .${name} { color: red }`
  const { page } = await site.show(`<style>${sheet('own')}</style>
<link rel=stylesheet href="data:text/css,${encodeURIComponent(sheet('linked'))}">`)
  await page.runIsolated(1201, [recordingScript({ sampling: { mousemove: 120, scroll: 120 } })])
  let recorded = ''
  await expect
    .poll(async () => (recorded += await page.runIsolated(1201, ['vanduRecorder.take(false)'])))
    .toMatch(/\.linked \{ margin: var\(--gap\); margin-top: 2px/)
  expect(recorded).toMatch(/\.own \{ margin: var\(--gap\); margin-top: 2px/)
})

test('what a page sets by its own scripts is recorded once, a password never', async () => {
  const { page } = await site.show(FORM)
  const script = recordingScript({ sampling: { mousemove: 120, scroll: 120, input: 'last' } })
  // A document that is recorded already stays as it is.
  await page.runIsolated(1201, [script, script])
  const take = async (isAnew = false) => {
    const text = await page.runIsolated(1201, [`vanduRecorder.take(${isAnew})`])
    return (JSON.parse(text as string) as { event: { type: number; data: object } }[]).map(
      ({ event }) => event,
    )
  }
  const pictures = (events: { type: number }[]) => events.filter(({ type }) => type === 2).length
  expect(pictures(await take())).toBe(1)

  await page.run(`date.value = '2027-06-30'; chosen.checked = true; city.value = '上海'
password.value = 'secret7'
password.dispatchEvent(new Event('input'))
host.shadowRoot.querySelector('textarea').value = '在影子里'
const bag = new DataTransfer()
bag.items.add(new File([''], '简历.pdf'))
resume.files = bag.files`)
  const events = await take()
  const inputs = events.flatMap(({ data }) => ('text' in data ? [data] : []))
  expect(inputs).toEqual([
    expect.objectContaining({ text: '2027-06-30' }),
    expect.objectContaining({ isChecked: true }),
    expect.objectContaining({ text: '上海' }),
    expect.objectContaining({ text: '在影子里' }),
    expect.objectContaining({ text: expect.stringContaining('简历.pdf') }),
  ])
  const named = '"data-vandu-files":"简历.pdf"'
  expect(JSON.stringify(events)).toContain(named)
  expect(JSON.stringify(events)).not.toContain('secret7')
  expect(await take()).toEqual([])

  const whole = await take(true)
  expect([whole[0]!.type, pictures(whole)]).toEqual([4, 1])
  expect(JSON.stringify(whole)).toContain(named)
  expect(await take()).toEqual([])

  // Half a minute later the whole page is due, but not while somebody is writing.
  await page.runIsolated(1201, [
    '(() => { const { now } = Date; Date.now = () => now() + 31_000 })()',
  ])
  expect(await take()).toEqual([])
  await page.run(`date.value = '2027-07-01'`)
  expect(pictures(await take())).toBe(0)
  expect(pictures(await take())).toBe(1)
  expect(await take()).toEqual([])
})

test('what a page tells by itself goes on after a file has been chosen', async () => {
  const { page } = await site.show('<input id=resume type=file><input id=name>')
  const script = recordingScript({ pause: 20, sampling: { mousemove: false, scroll: 120 } }, 'tell')
  await page.runIsolated(1201, ['globalThis.told = ""; globalThis.tell = (text) => (told += text)'])
  await page.runIsolated(1201, [script])
  const told = () => page.runIsolated(1201, ['told'])
  await expect.poll(told).toContain('"type":2')
  await page.run(`const bag = new DataTransfer()
bag.items.add(new File([''], '简历.pdf'))
resume.files = bag.files
resume.dispatchEvent(new Event('change', { bubbles: true }))`)
  await expect.poll(told).toContain('"data-vandu-files":"简历.pdf"')
  await page.run(`document.getElementById('name').value = '林一舟'
document.getElementById('name').dispatchEvent(new Event('input', { bubbles: true }))`)
  await expect.poll(told).toContain('林一舟')
})
