import { afterEach, beforeEach, expect, type Mock, test, vi } from 'vitest'
import { holdInput } from './held-input'

let start: Mock<() => void>
let input: ReturnType<typeof holdInput>
const find = (selector: string) => document.querySelector<HTMLElement>(selector)!

beforeEach(() => {
  document.body.innerHTML = `<main>
    <a href="/guides">指南</a>
    <a href="/dashboard/apply" data-public-cta="hero">开始</a>
    <button id="contact" type="button">联系我们</button>
    <button id="menu" type="button" aria-controls="tools" aria-expanded="false">求职工具</button>
    <nav id="tools" style="display: none"><a href="/about">关于</a></nav></main>`
  start = vi.fn<() => void>()
  input = holdInput(start)
})

/** Answers what is pressed once the application has the page. */
async function takeOver(): Promise<string[]> {
  const done: string[] = []
  await input.handOver(async () => {
    find('main').addEventListener('click', (event) => {
      event.preventDefault()
      done.push((event.target as HTMLElement).textContent)
    })
  })
  return done
}

// Its listeners end with the page.
afterEach(() => void takeOver())

test('does once, and in order, what was pressed before the application stood', async () => {
  find('#contact').click()
  find('#contact').click()
  find('[data-public-cta]').click()
  expect(start).toHaveBeenCalled()
  expect(find('#contact').getAttribute('aria-busy')).toBe('true')
  expect(await takeOver()).toEqual(['联系我们', '开始'])
  expect(find('#contact').getAttribute('aria-busy')).toBeNull()
})

test('leaves links to documents, and new tabs, to the browser', () => {
  const isHeld = (selector: string, keys = {}) =>
    !find(selector).dispatchEvent(
      new MouseEvent('click', { bubbles: true, cancelable: true, ...keys }),
    )
  expect(isHeld('a')).toBe(false)
  expect(isHeld('[data-public-cta]', { ctrlKey: true })).toBe(false)
  expect(isHeld('[data-public-cta]')).toBe(true)
})

test('tells the application what was typed, not what a page came with', async () => {
  find('main').innerHTML = `<input id="asked"><input id="typed">
    <select><option value="">推荐</option><option value="updated">更新</option></select>`
  const fields = [...document.querySelectorAll<HTMLInputElement>('input, select')]
  fields[1]!.value = '自我介绍'
  const told: string[] = []
  find('main').addEventListener('input', ({ target }) => told.push((target as HTMLElement).id))
  await input.handOver(async () => {
    for (const [at, value] of ['网申', '', 'updated'].entries()) fields[at]!.value = value
  })
  expect(fields.map(({ value }) => value)).toEqual(['网申', '自我介绍', 'updated'])
  expect(told).toEqual(['typed'])
})

test('opens a menu at once, and has the application open it', async () => {
  find('#menu').click()
  expect(find('#tools').style.display).toBe('')
  expect(find('#menu').getAttribute('aria-busy')).toBeNull()
  expect(await takeOver()).toEqual(['求职工具'])
})
