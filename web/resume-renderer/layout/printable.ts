/**
 * No font draws control characters: the engine prints a box for each. At half a character, such as
 * a cut text may end with, it gives up.
 */
export const printable = (text: string) =>
  text.replaceAll(/\r\n?/g, '\n').replaceAll(/[^\P{Cc}\n]|\p{Cs}/gu, ' ')
