// Teaches the résumé reader anew: npm run learn (some five minutes on four cores). The same lessons
// give the same weights.
import { spawn } from 'node:child_process'
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { createServer } from 'vite'
import { root } from './environment.mjs'
import { inPageScripts } from './in-page-scripts.mjs'

/** Each lesson takes a gigabyte. */
const AT_ONCE = 4

/**
 * @typedef {{
 *   subjects: Record<string, number>,
 *   laterSubjects: Record<string, number>,
 *   reviews: Record<string, () => Promise<void>>,
 *   teach: (subject: string, lesson: number, file: string) => void,
 *   settle: (subject: string, files: string[]) => void,
 * }} Lessons
 */

async function loadLessons() {
  const modules = await createServer({
    configFile: false,
    root,
    appType: 'custom',
    logLevel: 'error',
    plugins: [inPageScripts],
    resolve: { alias: { '@': root.replace(/\/$/, '') } },
    server: { middlewareMode: true, hmr: false, ws: false, watch: null },
    optimizeDeps: { noDiscovery: true },
  })
  const loaded = await modules.ssrLoadModule(join(root, 'platform/server/resumes/learn/lessons.ts'))
  return { lessons: /** @type {Lessons} */ (loaded), close: () => modules.close() }
}

/** Runs this program again, for one part of the work. */
const run = (/** @type {string[]} */ ...words) =>
  new Promise((resolve, reject) => {
    const program = [fileURLToPath(import.meta.url), ...words]
    const child = spawn(process.execPath, ['--max-old-space-size=5000', ...program], {
      stdio: 'inherit',
    })
    child.once('exit', (status) =>
      status === 0 ? resolve(status) : reject(new Error(`Failed: ${words.join(' ')}`)),
    )
  })

/**
 * @param {Lessons} lessons
 * @param {Record<string, number>} subjects
 * @param {string} folder
 */
async function learn(lessons, subjects, folder) {
  const planned = Object.entries(subjects).flatMap(([subject, count]) =>
    Array.from({ length: count }, (_, at) => ({
      subject,
      lesson: String(at + 1),
      file: join(folder, `${subject}-${at + 1}.json`),
    })),
  )
  const left = [...planned]
  const work = async () => {
    for (let next = left.shift(); next; next = left.shift()) {
      console.log(`${next.subject} ${next.lesson}`)
      await run(next.subject, next.lesson, next.file)
    }
  }
  await Promise.all(Array.from({ length: AT_ONCE }, work))
  for (const subject of Object.keys(subjects)) {
    const own = planned.filter((one) => one.subject === subject)
    lessons.settle(
      subject,
      own.map(({ file }) => file),
    )
  }
}

const { lessons, close } = await loadLessons()
const [subject, lesson = '', file = ''] = process.argv.slice(2)
if (subject === 'review') await lessons.reviews[lesson]?.()
else if (subject) lessons.teach(subject, Number(lesson), file)
else {
  const folder = mkdtempSync(join(tmpdir(), 'lanzhou-lessons-'))
  await learn(lessons, lessons.subjects, folder)
  await learn(lessons, lessons.laterSubjects, folder)
  rmSync(folder, { recursive: true })
  // Each in a process that knows what the one before has changed.
  for (const name of Object.keys(lessons.reviews)) await run('review', name)
}
await close()
