/** Bullets that no font for texts has. Those of office programs lie in a symbol font of their own. */
const BULLETS = /[\uF020-\uF0FF‣⁃∙▸▹►▻➔➙➛➜➢➣➤➥❖✦✧✎✏✐]/gu

/** Other signs that no font for texts has, and the nearest that one does. */
const LIKES: Record<string, string> = {
  ...alike('~', '∼'),
  ...alike('□', '☐❏❐❑❒'),
  ...alike('×', '☒✕✖✗✘'),
  ...alike('✓', '☑✔'),
  ...alike('☎', '✆'),
}
const UNLIKE = new RegExp(`[${Object.keys(LIKES).join('')}]\uFE0F?`, 'gu')

function alike(sign: string, others: string) {
  return Object.fromEntries(Array.from(others, (other) => [other, sign]))
}

/** Chinese fonts draw this sign as wide as a letter of theirs, which tears English words apart. */
export const withNarrowApostrophes = (text: string) =>
  text.replaceAll(/(?<=\p{Script=Latin})’(?=\p{Script=Latin})/gu, "'")

/**
 * No font draws control characters: the engine prints a box for each. At half a character, such as
 * a cut text may end with, it gives up.
 */
export const printable = (text: string) =>
  text
    .replaceAll(/\r\n?/g, '\n')
    .replaceAll(/[^\P{Cc}\n]|\p{Cs}/gu, ' ')
    .replaceAll(BULLETS, '•')
    .replaceAll(UNLIKE, ([sign = '']) => LIKES[sign] ?? sign)
