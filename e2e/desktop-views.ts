import { expect } from '@playwright/test'
import { openClient } from './desktop'

/** Machines may be busy. */
export const WITHIN = { timeout: 90_000 }

export type OwnView = 'window' | 'workbench' | 'chat'

/** What a person does in the client's own views, in words that the page's scripts understand. */
export const inPage = {
  type: (label: string, text: string) => `(() => {
    const field = [...document.querySelectorAll('input, textarea')].find((one) =>
      (one.labels?.[0]?.textContent ?? one.ariaLabel ?? '').includes(${JSON.stringify(label)}))
    if (!field) return false
    field.focus()
    field.value = ${JSON.stringify(text)}
    field.dispatchEvent(new Event('input', { bubbles: true }))
    return true
  })()`,
  /** A button of just this name goes before those that contain it, and is waited for. */
  press: (name: string) => `(() => {
    const nameOf = (one) => (one.ariaLabel ?? one.textContent).trim()
    const like = [...document.querySelectorAll('button')].filter((one) =>
      nameOf(one).includes(${JSON.stringify(name)}))
    const same = like.find((one) => nameOf(one) === ${JSON.stringify(name)})
    const button = same ?? like.find((one) => !one.disabled)
    if (!button || button.disabled) return false
    button.click()
    return true
  })()`,
  text: `document.body?.innerText ?? ''`,
}

/** The real client, seen through its own views. */
export async function openViews(env: Record<string, string>) {
  const client = await openClient(env)
  await expect
    .poll(() => client.ask(({ opened }) => opened.workbench.page.url), WITHIN)
    .toMatch(/^(vandu|http):/)
  const run = (view: OwnView, script: string) =>
    client.ask(({ opened }, given) => opened[given.view].page.run(given.script), { view, script })
  const press = (view: OwnView, name: string) =>
    expect.poll(() => run(view, inPage.press(name)), WITHIN).toBe(true)
  return {
    client,
    run,
    /** Presses the button once it is there. */
    press,
    shows: (view: OwnView, text: string) =>
      expect.poll(() => run(view, inPage.text), WITHIN).toContain(text),
    /** Writes anew when the conversation has changed under the text. */
    say: (text: string) =>
      expect(async () => {
        expect(await run('chat', inPage.type('给求职助手发送消息', text))).toBe(true)
        expect(await run('chat', inPage.press('发送消息'))).toBe(true)
      }).toPass(WITHIN),
    /** A client under test does not look by itself who is signed in. */
    seesAccount: () =>
      expect(async () => {
        const uid = await client.ask(async ({ account, state }) => {
          await account.refreshAccount()
          return state.metadata?.account?.uid
        })
        expect(uid).toBeTruthy()
      }).toPass(WITHIN),
  }
}
