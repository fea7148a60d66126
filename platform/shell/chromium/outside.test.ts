import { chmodSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { delimiter, join } from 'node:path'
import { afterEach, expect, test, vi } from 'vitest'
import { openOutside } from './outside'

const folder = mkdtempSync(join(tmpdir(), 'opener-'))
afterEach(() => {
  vi.unstubAllEnvs()
  rmSync(folder, { recursive: true, force: true })
})

test.runIf(process.platform === 'linux')('an opener that finds no browser has failed', async () => {
  const opener = join(folder, 'xdg-open')
  vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`)
  writeFileSync(opener, '#!/bin/sh\ncase "$1" in *none*) exit 3;; esac\n')
  chmodSync(opener, 0o700)
  await expect(openOutside('https://jobs.example/')).resolves.toBeUndefined()
  await expect(openOutside('https://none.example/')).rejects.toThrow('系统中没有可用的浏览器')
  await expect(openOutside('file:///etc/passwd')).rejects.toThrow('只能在系统浏览器中打开')
})
