import type { Material, MaterialType } from './material'

export const MEGABYTE = 1_048_576
/** How large an uploaded file may be. */
export const mostMegabytes: Record<MaterialType, number> = { resume: 10, photo: 5, other: 20 }

const isPicture = (name: string) => /\.(png|jpe?g|webp)$/i.test(name)

/**
 * The résumé that applications attach while none is chosen: the newest that could be read, so that a
 * damaged file never takes the place of a good one. Recruiting sites take no pictures: one is
 * attached only when its user chooses it.
 */
export function latestResume<
  One extends Pick<Material, 'type' | 'name' | 'parseStatus' | 'id' | 'createdAt'>,
>(materials: readonly One[]): One | undefined {
  const timeOf = ({ createdAt }: One) => createdAt?.getTime() ?? 0
  const [newest, ...older] = materials
    .filter(({ type, name }) => type === 'resume' && !isPicture(name))
    .toSorted((a, b) => timeOf(b) - timeOf(a) || (b.id ?? 0) - (a.id ?? 0))
  const isReadable = ({ parseStatus }: One) => !parseStatus || parseStatus === 'PARSED'
  return newest && ([newest, ...older].find(isReadable) ?? newest)
}
