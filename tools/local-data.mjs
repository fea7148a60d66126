// What `npm start` and `npm run desktop` share: the data, and the site that the sample jobs lie on.
import { readFileSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { startRecruitingSite } from '../e2e/recruiting-site/site.mjs'
import { root } from './environment.mjs'

// The addresses of jobs are stored, so the site stays where it is.
const SITE_PORT = 5190

/** Completes the settings of the local server. */
export async function prepareLocalData() {
  process.env.LANZHOU_DATA ??= join(root, '.data')
  process.env.LANZHOU_RECRUITING_SITE ??= await runRecruitingSite()
}

async function runRecruitingSite() {
  await takeRecruitingSite()
  return `http://127.0.0.1:${SITE_PORT}`
}

/** While the port is taken, the other command runs the site; whichever is left goes on with it. */
async function takeRecruitingSite() {
  try {
    await startRecruitingSite({ port: SITE_PORT, log: (line) => console.log(line) })
  } catch {
    setTimeout(takeRecruitingSite, 500).unref()
  }
}

/** The address of a server that already works on the same data. */
export async function findRunningServer() {
  try {
    const folder = resolve(process.env.LANZHOU_DATA ?? '')
    const address = readFileSync(join(folder, 'address'), 'utf8')
    const reply = await fetch(`${address}/api/wechat/config`)
    return reply.ok ? address : undefined
  } catch {
    return undefined
  }
}
