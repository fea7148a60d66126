import { expect, it } from 'vitest'
import { createLeading } from './own-computer'

const servers = ['http://127.0.0.1:5180', 'https://workbench.vandu.localhost']
const mayLead = createLeading({ servers, sites: ['127.0.0.1:5190'] })
const job = 'https://jobs.example/1'
const local = 'http://127.0.0.1:8080/jobs'

it.each([
  [job, 'https://forms.example/', true],
  [job, 'http://localhost:631/', false],
  [job, 'http://2130706433/', false],
  [job, 'http://[::ffff:127.0.0.1]:631/', false],
  ['', 'http://printer.localhost/', false],
  [job, 'http://127.0.0.1:5190/apply', true],
  [local, 'http://localhost:8081/apply', true],
  [local, 'http://localhost:5180/api/profiles', false],
])('what stands at "%s" may lead to %s: %s', async (from, to, may) => {
  expect(await mayLead(from, new URL(to).href)).toBe(may)
})
