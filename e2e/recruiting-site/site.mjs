import { randomInt, randomUUID } from 'node:crypto'
import { readFile } from 'node:fs/promises'
import { createServer } from 'node:http'
import { buffer } from 'node:stream/consumers'
import { showStep, takeStep } from './paged-form.mjs'
import * as pages from './pages.mjs'

/**
 * @typedef {object} Visitor
 * @property {string} [phone] once logged in
 * @property {string} captcha
 * @property {number} gap where the piece of the puzzle belongs, in percent
 * @property {boolean} [isHuman] once the puzzle is solved
 * @property {string} [by] "sms" or "email" for those whom the site lets in by a code
 * @property {string} [code] the one that was sent last
 * @property {Fields} [draft] of the form that the server keeps step by step
 */
/**
 * What has happened on the site so far. `submitClicks` counts presses of the final button, whether or
 * not the form was complete.
 * @typedef {object} Record
 * @property {number} submitClicks
 * @property {string[]} logins
 * @property {Array<{ job: string, phone: string, fields: Fields }>} applications
 */
/** @typedef {{ [name: string]: string }} Fields files by their names */
/** @typedef {{ url: URL, method: string, visitor: Visitor, form: () => Promise<Fields> }} Visit */
/** @typedef {{ status?: number, type?: string, body?: string, to?: string }} Answer */

/** Percent by which a piece of the puzzle may miss its gap. */
const PUZZLE_TOLERANCE = 2

const files = new URL('./public/', import.meta.url)
const types = { js: 'text/javascript', css: 'text/css', html: 'text/html' }

/**
 * An employer's recruiting site: an opening, a login with a captcha, and an application in four steps.
 * Its skins offer the same form with entirely different markup.
 * @param {{ port?: number, skin?: string, log?: (line: string) => void }} [options] `log` gets the codes that
 *   the site would send
 */
export async function startRecruitingSite({ port = 0, skin = 'plain', log = () => {} } = {}) {
  /** @type {Map<string, Visitor>} */
  const visitors = new Map()
  /** @type {Record} */
  const record = { submitClicks: 0, logins: [], applications: [] }
  const look = { skin }

  /** @param {Visit} visit @returns {Promise<Answer>} */
  async function login({ url, method, visitor, form }) {
    const next = url.searchParams.get('next') ?? '/jobs/1'
    // Only a path of this site: whatever else is asked for ends at the opening.
    const target = /^\/(jobs|apply)\/\d+$/.test(next) ? next : '/jobs/1'
    if (visitor.by) return logInByCode({ method, visitor, form }, target)
    if (method !== 'POST') return { body: pages.login(target) }
    const { phone = '', password = '', captcha } = await form()
    const isRight = captcha === visitor.captcha
    visitor.captcha = newCaptcha()
    if (!isRight) return { body: pages.login(target, '图形验证码不正确') }
    if (!/^1\d{10}$/.test(phone) || password.length < 6) {
      return { body: pages.login(target, '手机号或密码不正确') }
    }
    visitor.phone = phone
    record.logins.push(phone)
    return { to: target }
  }

  /** @param {Pick<Visit, 'method' | 'visitor' | 'form'>} visit @param {string} target @returns {Promise<Answer>} */
  async function logInByCode({ method, visitor, form }, target) {
    const page = (/** @type {string} */ problem, to = '') => ({
      body:
        look.skin === 'paged'
          ? pages.looseLogin(target)
          : pages.codeLogin(target, visitor.by ?? 'sms', to, problem),
    })
    if (method !== 'POST') return page('')
    const { to = '', code } = await form()
    if (!visitor.code || code !== visitor.code) return page('验证码不正确', to)
    visitor.phone = to
    record.logins.push(to)
    return { to: target }
  }

  /** @param {Visit} visit @returns {Promise<Answer>} */
  async function sendCode({ visitor, form }) {
    const { to = '' } = await form()
    if (!to) return { status: 400 }
    visitor.code = String(randomInt(100_000, 1_000_000))
    log(`【示例企业】${visitor.code} 是你的登录验证码（发给 ${to}）`)
    return { status: 204 }
  }

  /** @param {Visit} visit @returns {Promise<Answer>} */
  async function verify({ url, method, visitor, form }) {
    const [, job = '1'] = /^\/apply\/(\d+)$/.exec(url.searchParams.get('next') ?? '') ?? []
    if (method !== 'POST') return { body: pages.verify(job, visitor.gap) }
    const { place } = await form()
    visitor.isHuman = Math.abs(Number(place) - visitor.gap) <= PUZZLE_TOLERANCE
    visitor.gap = newGap()
    if (visitor.isHuman) return { to: `/apply/${job}` }
    return { body: pages.verify(job, visitor.gap, '拼图没有对准，请再试一次') }
  }

  /** @param {Visit} visit @param {string} job @returns {Promise<Answer>} */
  async function apply({ method, visitor, form }, job) {
    if (!visitor.phone) return { to: `/login?next=/apply/${job}` }
    if (isSoughtAfter(job) && !visitor.isHuman) return { to: `/verify?next=/apply/${job}` }
    if (look.skin === 'paged') return { body: pages.applyInFrame(job) }
    if (method !== 'POST') return { body: pages.apply(job, look.skin) }
    record.applications.push({ job, phone: visitor.phone, fields: await form() })
    return { to: `/done/${job}` }
  }

  /** @param {Visit} visit @param {string} job @param {string} deed @returns {Promise<Answer>} */
  async function fillIn({ url, method, visitor, form }, job, deed) {
    if (!visitor.phone) return { to: `/login?next=/apply/${job}` }
    const draft = (visitor.draft ??= {})
    if (method !== 'POST') return { body: showStep(job, url.searchParams, draft) }
    if (deed !== 'submit') return takeStep(job, await form(), draft)
    record.applications.push({ job, phone: visitor.phone, fields: { ...draft } })
    return { to: `/done/${job}` }
  }

  /** @param {Visit} visit @returns {Promise<Answer>} */
  async function answer(visit) {
    const [, place = '', id = '', deed = ''] = visit.url.pathname.split('/')
    switch (place) {
      case '':
        return { to: '/jobs/1' }
      case 'jobs': {
        const by = visit.url.searchParams.get('login')
        if (by === 'sms' || by === 'email') visit.visitor.by = by
        return { body: pages.job(id) }
      }
      case 'send-code':
        return sendCode(visit)
      case 'login':
        return login(visit)
      case 'verify':
        return verify(visit)
      case 'captcha.svg':
        return { type: 'image/svg+xml', body: pages.captcha(visit.visitor.captcha) }
      case 'apply':
        return apply(visit, id)
      case 'form':
        return fillIn(visit, id, deed)
      case 'statement':
        return { body: pages.statement() }
      case 'done':
        return { body: pages.done() }
      case 'submit-clicks':
        record.submitClicks += 1
        return { status: 204 }
      case 'record':
        return { type: 'application/json', body: JSON.stringify(record) }
      default:
        return file(place)
    }
  }

  const server = createServer(async (request, response) => {
    // Any page can ask for anything here, also for what is no address by itself.
    const url = new URL(`http://site/${request.url?.replace(/^\/+/, '')}`)
    const known = /visitor=([\w-]+)/.exec(request.headers.cookie ?? '')?.[1]
    const id = known && visitors.has(known) ? known : randomUUID()
    const visitor = visitors.get(id) ?? { captcha: newCaptcha(), gap: newGap() }
    visitors.set(id, visitor)
    // The local server brings its samples' applicants along as if they had logged in before.
    const applicant = /applicant=(1\d{10})/.exec(request.headers.cookie ?? '')?.[1]
    if (applicant && !visitor.phone) Object.assign(visitor, { phone: applicant, isHuman: true })
    const form = async () => {
      const headers = { 'content-type': request.headers['content-type'] ?? '' }
      const sent = await new Response(new Uint8Array(await buffer(request)), { headers }).formData()
      return Object.fromEntries(
        [...sent].map(([name, value]) => [name, typeof value === 'string' ? value : value.name]),
      )
    }
    const { method = 'GET' } = request
    const given = await answer({ url, method, visitor, form }).catch(() => ({ status: 400 }))
    const { status = 200, type = 'text/html', body, to } = /** @type {Answer} */ (given)
    response.writeHead(to === undefined ? status : 303, {
      'content-type': `${type}; charset=utf-8`,
      'cache-control': 'no-store',
      'set-cookie': `visitor=${id}; Path=/; HttpOnly; SameSite=Lax`,
      ...(to !== undefined && { location: to }),
    })
    response.end(body)
  })
  await new Promise((resolve, reject) => {
    server.once('error', reject)
    server.listen(port, '127.0.0.1', () => resolve(undefined))
  })
  const bound = server.address()

  return {
    address: `http://127.0.0.1:${typeof bound === 'object' ? bound?.port : port}`,
    record,
    /** What the newest visitor reads off the pictures, for tests that see the site as a picture. */
    puzzles: () => [...visitors.values()].at(-1),
    /** @param {string} name */
    wear: (name) => void (look.skin = name),
    stop() {
      server.closeAllConnections()
      server.close()
    },
  }
}

const newCaptcha = () => String(randomInt(1000, 10_000))
const newGap = () => randomInt(30, 84)
/** Openings that programs apply for in masses: the site wants to see a person first. */
const isSoughtAfter = (/** @type {string} */ job) => Number(job) % 5 === 2

/** @param {string} name @returns {Promise<Answer>} */
async function file(name) {
  const known = /^[\w-]+\.(js|css)$/.exec(name)
  if (!known) return { status: 404, body: pages.missing() }
  const type = types[/** @type {keyof typeof types} */ (known[1])]
  return { type, body: await readFile(new URL(name, files), 'utf8') }
}
