import { expect, test } from 'vitest'
import { openTestPage } from '@/src/agent-worker/testing-page'
import { openTestHands } from './testing-hands'

test('a form that its site draws anew keeps its numbers, also those of fields with one name', async () => {
  const browser = await openTestPage()
  const hands = openTestHands({ findEndpoint: async () => browser.endpoint })
  try {
    const row = '<p>姓名 <input> 电话 <input> <button type=button>选择</button></p>'
    await browser.show(`<form>${row}${row}${row}</form>`)
    const before = await hands.page.observe()
    await browser.evaluate(`document.forms[0].innerHTML = document.forms[0].innerHTML; 0`)
    expect(await hands.page.observe()).toBe(before)
  } finally {
    hands.end()
    await browser.end()
  }
}, 60_000)
