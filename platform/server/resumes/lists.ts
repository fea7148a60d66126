/** A date belongs to what stands before its comma. */
const SEPARATOR = String.raw`(?:[,，](?!\s*(?:19|20)\d{2}(?:\s*[.年/-]|$))|[、;；|｜\t\n]|\s[/·•]\s|\s{2,})`
const BETWEEN = new RegExp(`${SEPARATOR}(?![^（(]{0,80}[)）])`)

export const splitList = (text: string) =>
  text
    .split(BETWEEN)
    .map((piece) => piece.trim())
    .filter(Boolean)

export const isAward = (item: string) =>
  /奖|助学金|最佳|优秀|先进|三好|标兵|[冠亚季]军|award|prize/i.test(item)
