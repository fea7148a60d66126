/** What words say, wherever they stand: in a page's own world and beside it alike. */

/**
 * Without what only writing adds: blanks, widths and cases.
 * @param {string | null | undefined} text
 */
export const plain = (text) =>
  (text ?? '')
    .normalize('NFKC')
    .replace(/[\s\p{Cf}]/gu, '')
    .toLowerCase()

/** A sign beside something that was entered takes it out again. */
export const REMOVES = /^[×✕✖✗╳xX]$/

/** Before a name they turn it into its opposite. */
export const DENIES = /[不非无未没]$/

/**
 * What a thing is stands at the end of its name: 工学学士 is a 学士, but 11个月 no 1个月.
 * @param {string} whole
 * @param {string} kind
 */
export const isKindOf = (whole, kind) =>
  kind.length > 1 &&
  !/^\d/.test(kind) &&
  whole.endsWith(kind) &&
  !DENIES.test(whole.slice(0, -kind.length))
