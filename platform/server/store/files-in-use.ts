import { mkdirSync, mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

export const IN_USE = 'in-use'

/** A folder for copies of users' files that programs read. What a killed server has left there goes. */
export function openFilesInUse(folder?: string) {
  let place: string | undefined
  const own = folder && join(folder, IN_USE)
  if (own) rmSync(own, { recursive: true, force: true })

  return {
    folder(): string {
      if (place) return place
      if (own) mkdirSync(own, { recursive: true, mode: 0o700 })
      return (place = own ?? mkdtempSync(join(tmpdir(), 'lanzhou-files-')))
    },
    drop(name: string): void {
      if (place) rmSync(join(place, name), { recursive: true, force: true })
    },
    clear(): void {
      if (place) rmSync(place, { recursive: true, force: true })
    },
  }
}
