/** Longer ones are files. */
const LONGEST = 200_000
const FEWEST = 8

/** Percent signs that stand for themselves leave the rest as readable as it is. */
export const decoded = (text: string): string =>
  text.replace(/(%[0-9a-f]{2})+/gi, (part) => {
    try {
      return decodeURIComponent(part)
    } catch {
      return part
    }
  })

/** Nobody knows where in a run of letters the packed part begins. */
function unpackedRuns(text: string): string[] {
  const letters = text.replaceAll('-', '+').replaceAll('_', '/')
  const packed = letters.match(/[A-Za-z0-9+/]+/g)?.filter((run) => run.length >= FEWEST) ?? []
  return packed.flatMap((run) => [
    ...[0, 1, 2, 3].map((start) => Buffer.from(run.slice(start), 'base64').toString()),
    ...[0, 1].map((start) => Buffer.from(run.slice(start), 'hex').toString()),
  ])
}

/** All that whoever gets a text may read in it: as it stands, put together again, or unpacked. */
export function readingsOf(text: string): string {
  const plain = decoded(decoded(text.slice(0, LONGEST).replaceAll('+', ' ')))
  const whole = decoded(decoded(text.slice(0, LONGEST)))
  const joined = whole.replace(/[?&;][^=&;]*=/g, '').replace(/[^\p{L}\p{N}@+]/gu, '')
  return [plain, joined, ...unpackedRuns(whole), ...unpackedRuns(joined)].map(decoded).join('\n')
}
