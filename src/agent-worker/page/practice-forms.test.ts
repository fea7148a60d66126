import { readdirSync } from 'node:fs'
import { expect, test } from 'vitest'
import { tasks } from '@/e2e/practice-forms/tasks.mjs'

test('each practice form has its task', () => {
  const folder = new URL('../../../e2e/practice-forms/forms', import.meta.url)
  const scripts = readdirSync(folder).filter((name) => name.endsWith('.js'))
  // One is only ever seen in a frame of another.
  const forms = scripts.map((name) => name.slice(0, -3)).filter((name) => name !== 'guest')
  expect(Object.keys(tasks).toSorted()).toEqual(forms.toSorted())
})
