/**
 * No font draws control characters: the engine prints a box for each. At half a character, such as
 * a cut text may end with, it gives up.
 */
export const printable = (text: string) =>
  text
    .replaceAll(/\r\n?/g, '\n')
    .replaceAll(/[^\P{Cc}\n]|\p{Cs}/gu, ' ')
    .replaceAll(BULLETS, '•')

/** Bullets that no font for texts has. Those of office programs lie in a symbol font of their own. */
const BULLETS = /[\uF020-\uF0FF‣⁃▸▹►▻➔➙➛➜➢➣➤➥❖✦✧]/gu
