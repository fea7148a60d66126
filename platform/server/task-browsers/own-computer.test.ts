import { expect, it } from 'vitest'
import { createOpening, withoutOwnComputer } from './own-computer'

const server = 'http://127.0.0.1:5180'

it('leaves nothing of this computer to cloud browsers but the sites that are named', () => {
  const rules = withoutOwnComputer(server, ['127.0.0.1:5190']).split(/[=,]/)
  expect(rules[1]).toBe('MAP 127.0.0.1:5190 127.0.0.1:5190')
  expect(rules).toEqual(
    expect.arrayContaining([
      'MAP localhost. ~NOTFOUND',
      'MAP 127.* ~NOTFOUND',
      'MAP ::1 ~NOTFOUND',
    ]),
  )
})

it('keeps them off the server itself where all other sites are open', () => {
  const rules = withoutOwnComputer(server, undefined)
  expect(rules).toContain('MAP localhost:5180 ~NOTFOUND')
  expect(rules).not.toContain('localhost ~')
})

it.each([
  ['http://localhost:631/', ['127.0.0.1:5190'], false],
  ['http://127.0.0.1:5190/jobs', ['127.0.0.1:5190'], true],
  ['http://localhost:8080/jobs', undefined, true],
  ['http://localhost:5180/api/profiles', undefined, false],
])('opens %s where the sites here are %j: %s', async (url, sites, isOpen) => {
  expect(await createOpening(() => server, sites)(url)).toBe(isOpen)
})
