import { type ChildProcess, fork } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { expect, test as base, type Page } from '@playwright/test'

const hostProgram = fileURLToPath(new URL('./product-host.mjs', import.meta.url))
const web = fileURLToPath(new URL('../dist/web', import.meta.url))

export interface RunningProduct {
  address: string
  /** Everything the terminal has shown so far. */
  printed: () => string
  stop: () => Promise<void>
}

interface HostMessage {
  id: number
  line?: string
  closed?: true
}

let host: ChildProcess | undefined
let last = 0

/** Ends with this process. */
function startHost() {
  const started = fork(hostProgram)
  started.once('exit', () => (host = undefined))
  return started
}

/** The product as `npm start` runs it, on a free port and with the test controls open. */
export async function startProduct(env: Record<string, string> = {}): Promise<RunningProduct> {
  const process = (host ??= startHost())
  const id = ++last
  let printed = ''
  const heard = (wanted: (message: HostMessage) => boolean) =>
    new Promise<void>((resolve, reject) => {
      const end = () => reject(new Error(`The server has ended:\n${printed}`))
      const hear = (message: HostMessage) => {
        if (message.id !== id || !wanted(message)) return
        process.off('message', hear).off('exit', end)
        resolve()
      }
      process.on('message', hear).once('exit', end)
    })
  const note = ({ id: of, line }: HostMessage) => {
    if (of === id && line !== undefined) printed += `${line}\n`
  }
  process.on('message', note)
  const addressIn = () => /http:\/\/127\.0\.0\.1:\d+/.exec(printed)?.[0]
  const own = { LANZHOU_PORT: '0', LANZHOU_WEB: web, LANZHOU_TEST_CONTROLS: '1', ...env }
  process.send({ id, env: own })
  await heard(() => addressIn() !== undefined)
  return {
    address: addressIn() ?? '',
    printed: () => printed,
    stop: async () => {
      process.send({ id })
      await heard(({ closed }) => closed === true)
      process.off('message', note)
    },
  }
}

/** The code that the terminal shows for the latest SMS. */
export async function latestCode(product: RunningProduct): Promise<string> {
  for (;;) {
    const codes = [...product.printed().matchAll(/验证码\D*(\d{4})/g)]
    const latest = codes.at(-1)?.[1]
    if (latest) return latest
    await new Promise((resolve) => setTimeout(resolve, 50))
  }
}

/** The address that the terminal shows of a page that only its user may open. */
export async function shownAddress(product: RunningProduct, name: string): Promise<string> {
  const shown = new RegExp(`${name}[^\\n]*：(http\\S+)`, 'g')
  for (;;) {
    const latest = [...product.printed().matchAll(shown)].at(-1)?.[1]
    if (latest) return latest
    await new Promise((resolve) => setTimeout(resolve, 50))
  }
}

interface WaitingTask {
  attention: { id: string } | null
  submissionConfirmation?: { id: string } | null
}

/** What waits for the user by now has come up in this tab before: nothing covers the page. */
async function putOffTodos(page: Page, token: string) {
  const headers = { Authorization: `Bearer ${token}` }
  const reply = await page.request.get('/api/apply/tasks?status=IDLE', { headers })
  const { result } = (await reply.json()) as { result: { items: WaitingTask[] } }
  const keys = result.items.map((task) => task.attention?.id ?? task.submissionConfirmation?.id)
  await page.evaluate(
    (shown) => sessionStorage.setItem('vandu:todo-deck:shown', shown),
    JSON.stringify(keys),
  )
}

interface SignInOptions {
  /** What waits comes up by itself, as in any new tab. */
  withTodos?: boolean
}

/** Signs the page in as a sample user; answers the login's token. */
export async function signIn(
  page: Page,
  phone = '13800138000',
  { withTodos = false }: SignInOptions = {},
) {
  const reply = await page.request.post('/__test/sign-in', { data: { phone } })
  const { result } = (await reply.json()) as { result: { token: string } }
  // Shares the storage of the product's pages without starting one.
  await page.goto('/robots.txt')
  await page.evaluate((value) => localStorage.setItem('token', value), result.token)
  if (!withTodos) await putOffTodos(page, result.token)
  return result.token
}

/** The server's clock goes on by so much at once, and what was planned until then happens. */
export const moveClock = (page: Page, advanceMs: number) =>
  page.request.post('/__test/clock', { data: { advanceMs } })

/** A new application to the job at `url`; answers its task's id. */
export async function startTask(page: Page, token: string, url: string): Promise<string> {
  const headers = { Authorization: `Bearer ${token}` }
  const reply = await page.request.post('/api/apply/tasks', { data: { url }, headers })
  const { result } = (await reply.json()) as { result: { id: string } }
  return result.id
}

/** Each journey has a server of its own: what one leaves behind, its clock too, no other meets. */
export const test = base.extend<{ product: RunningProduct; refusedScripts: string[] }>({
  product: async ({}, use) => {
    const product = await startProduct()
    await use(product)
    await product.stop()
  },
  baseURL: async ({ product }, use) => use(product.address),
  /** No script of the product is kept from running, and no page differs from what Vue draws of it. */
  refusedScripts: [
    async ({ context }, use) => {
      const refused: string[] = []
      context.on('console', (said) => {
        if (/Content Security Policy|Hydration/.test(said.text())) refused.push(said.text())
      })
      await use(refused)
      expect(refused).toEqual([])
    },
    { auto: true },
  ],
})

/** For those that walk through what moves: everywhere else it would be drawn for nobody. */
export const inMotion = { contextOptions: { reducedMotion: 'no-preference' } } as const

/** For those that only look and leave nothing behind: one server does for all that a worker runs. */
export const lookingTest = test.extend<object, { lookedAt: RunningProduct }>({
  lookedAt: [
    async ({}, use) => {
      const product = await startProduct()
      await use(product)
      await product.stop()
    },
    { scope: 'worker' },
  ],
  product: ({ lookedAt }, use) => use(lookedAt),
})
export { expect }
