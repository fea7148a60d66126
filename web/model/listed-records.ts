import { z } from 'zod'

const Listed = z.union([
  z.array(z.unknown()),
  z.object({ items: z.array(z.unknown()) }).transform(({ items }) => items),
])

/** The records of an answer, which come plain or as a page of them; null when it is no list. */
export const listedRecords = (result: unknown): unknown[] | null =>
  Listed.safeParse(result).data ?? null
