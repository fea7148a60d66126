import { afterEach, beforeEach, expect, type Mock, test, vi } from 'vitest'
import { holdInput } from './held-input'

const markup = `
  <a href="/guides">指南</a>
  <a href="/dashboard/apply" data-public-cta="hero">开始</a>
  <button type="button">打开菜单</button>
  <ul><li><button type="button">复制</button></li><li><button type="button">复制</button></li></ul>
  <details><summary>问题</summary>回答</details>
  <form><input type="search"><button type="submit">搜索</button></form>
  <button type="button" aria-controls="tools" aria-expanded="false">求职工具</button>
  <nav id="tools" style="display: none"><a href="/about">关于</a></nav>`

let start: Mock<() => void>
let input: ReturnType<typeof holdInput>
const page = () => document.querySelector('#app')!.firstElementChild!
const find = (selector: string, at = 0) => page().querySelectorAll<HTMLElement>(selector)[at]!
const field = () => find('input') as HTMLInputElement

beforeEach(() => {
  document.body.innerHTML = `<div id="app"><main>${markup}</main></div>`
  start = vi.fn<() => void>()
  input = holdInput(start)
})

/** As the application does it: the same page again, out of other elements. */
function takePlace() {
  const before = page()
  const done: string[] = []
  const place = document.querySelector('#app')!
  // More than the page that came: what follows must still find its own.
  place.innerHTML = `<main><button type="button">下载</button>${markup}</main>`
  const buttons = [...place.querySelectorAll('button')]
  for (const name of ['click', 'submit']) {
    place.addEventListener(name, (event) => {
      event.preventDefault()
      const target = event.target as HTMLElement
      const at = target instanceof HTMLButtonElement ? buttons.indexOf(target) : ''
      done.push(`${name} ${target.tagName}${at}`)
    })
  }
  input.handOver(before, place)
  return done
}

// Its listeners end with the page.
afterEach(() => void takePlace())

test('does once, and in order, what was pressed before the application stood', () => {
  find('button', 2).click()
  find('button', 2).click()
  find('a', 1).click()
  expect(start).toHaveBeenCalled()
  expect(find('button', 2).getAttribute('aria-busy')).toBe('true')
  expect(takePlace()).toEqual(['click BUTTON3', 'click A'])
})

test('takes over what was typed, opened and focused, and sends the form', () => {
  field().value = '网申'
  find('details').setAttribute('open', '')
  find('input').focus()
  find('form').dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }))
  expect(takePlace()).toContain('submit FORM')
  expect(field().value).toBe('网申')
  expect(find('details').hasAttribute('open')).toBe(true)
  expect(document.activeElement).toBe(find('input'))
})

test('leaves links to documents, and new tabs, to the browser', () => {
  const isHeld = (control: HTMLElement, keys = {}) =>
    !control.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, ...keys }))
  expect(isHeld(find('a'))).toBe(false)
  expect(isHeld(find('a', 1), { ctrlKey: true })).toBe(false)
  expect(isHeld(find('a', 1))).toBe(true)
})

test('opens a menu at once, and keeps it open on the page that follows', () => {
  const menu = find('[aria-controls]')
  menu.click()
  expect(find('#tools').style.display).toBe('')
  expect(menu.getAttribute('aria-busy')).toBeNull()
  expect(takePlace()).toEqual(['click BUTTON5'])
})

test.each([
  ['a press', 'pointerdown', 'pointerup'],
  ['a key', 'keydown', 'keyup'],
  ['a word', 'compositionstart', 'compositionend'],
])('leaves the page until %s is done', async (_, begin, end) => {
  vi.useFakeTimers()
  const left = vi.fn<() => void>()
  field().dispatchEvent(new Event(begin, { bubbles: true }))
  void input.atRest().then(left)
  await vi.advanceTimersByTimeAsync(5000)
  expect(left).not.toHaveBeenCalled()
  field().dispatchEvent(new Event(end, { bubbles: true }))
  await vi.advanceTimersByTimeAsync(5000)
  expect(left).toHaveBeenCalled()
  vi.useRealTimers()
})

test('leaves the page while text is selected, unless a press waits for the next one', async () => {
  const left = vi.fn<() => void>()
  document.getSelection()!.selectAllChildren(find('details'))
  void input.atRest().then(left)
  await Promise.resolve()
  expect(left).not.toHaveBeenCalled()
  find('button', 1).click()
  await Promise.resolve()
  expect(left).toHaveBeenCalled()
})
