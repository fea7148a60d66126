import { readFileSync } from 'node:fs'
import { z } from 'zod'
import { writeOwnFileSync } from '@/src/files'

const Id = z.number().int().min(1)

interface Profile {
  id: number
  isDefault?: unknown
}

/** The remembered profile, the only one, the account's default or the first. */
export function resolveProfileSelection<P extends Profile>(
  profiles: readonly P[],
  rememberedId: number | undefined,
): P | null {
  const known = profiles.filter(({ id }) => Id.safeParse(id).success)
  const chosen =
    known.find(({ id }) => id === rememberedId) ??
    (known.length === 1 ? known[0] : known.find(({ isDefault }) => isDefault === true))
  return chosen ?? known[0] ?? null
}

/** Which profile each account chose last on this computer. */
export class ProfileSelections {
  readonly ids: Map<string, number>

  constructor(readonly file: string) {
    this.ids = new Map(Object.entries(readChoices(file)))
  }

  resolve<P extends Profile>(uid: number, profiles: readonly P[]): P | null {
    const remembered = this.ids.get(String(uid))
    const chosen = resolveProfileSelection(profiles, remembered)
    if (chosen && chosen.id !== remembered) this.remember(uid, chosen.id)
    return chosen
  }

  remember(uid: number, id: number): void {
    if (![uid, id].every((value) => Id.safeParse(value).success)) throw new Error('档案选择无效')
    this.ids.set(String(uid), id)
    writeOwnFileSync(this.file, JSON.stringify(Object.fromEntries(this.ids)))
  }
}

function readChoices(file: string): Record<string, number> {
  try {
    const saved = z.record(z.string(), z.unknown()).parse(JSON.parse(readFileSync(file, 'utf8')))
    return Object.fromEntries(
      Object.entries(saved).flatMap(([uid, id]) => {
        const { data } = Id.safeParse(id)
        return data === undefined ? [] : [[uid, data]]
      }),
    )
  } catch {
    return {}
  }
}
