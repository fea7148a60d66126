import { joinLines, type TextLine } from './text-line'

const split = (text: string, separator: RegExp) =>
  text
    .split(separator)
    .map((piece) => piece.trim())
    .filter(Boolean)

/** "通过会计、审计、税法 3 科" is one thing. */
const NOT_PASSED = String.raw`(?<!通过[^；;]{0,40}(?=[^；;]{0,40}[\d一二两三四五六]\s*[科门]))`
/** A date belongs to what stands before its comma. */
const SEPARATOR = String.raw`(?:[,，](?!\s*(?:19|20)\d{2}[.年/-])|[、;；|｜\t]|\s[/·•]\s|\s{2,})`
const OUTSIDE_BRACKETS = '(?![^（(]{0,80}[)）])'
const BETWEEN = new RegExp(SEPARATOR + OUTSIDE_BRACKETS + NOT_PASSED)

export const splitList = (text: string) => split(text, BETWEEN)

/** In a list a line that begins with a date tells of something new, however full the one above is. */
const opensItem = ({ text }: TextLine, before: TextLine | undefined) =>
  /^(?:19|20)\d{2}\s*[年./-]/.test(text) && !/[，,、（(:：于]$/.test(before?.text ?? '')

export const paragraphsOf = (lines: TextLine[] = []) => {
  const items = lines.map((line, at) => ({
    ...line,
    isItem: line.isItem || opensItem(line, lines[at - 1]),
  }))
  return split(joinLines(items), /\n/)
}

const LABEL = /^[^:：]{1,12}[:：]\s*/
/** "AutoCAD：熟练 | 24个月" names a skill, then how well it is known. */
const RATED =
  /^[^:：]{1,20}[:：]\s*(?:精通|熟练|良好|一般|熟悉|掌握|了解|入门)(?=\s*(?:$|[|｜\t，,。]))/

/** What lines such as "编程语言：熟悉 Python、SQL" list. */
export const itemsOf = (lines: TextLine[] = []) =>
  paragraphsOf(lines)
    .flatMap((text) => RATED.exec(text)?.[0] ?? splitList(text.replace(LABEL, '')))
    .map((item) =>
      item
        .replace(
          /^(?:能够?)?(熟悉|掌握|精通|了解|熟练使用|熟练掌握|熟练运用|熟练|会用|会使用|使用)\s*/,
          '',
        )
        .replace(/[。.]$/, ''),
    )

/** Words of which one stands in whatever somebody was awarded. */
const AWARD =
  /(奖|优秀|三好|标兵|荣誉|称号|[冠亚季]军|名$|章$|级|证书?|资格|职称|award|prize|scholar|medal|dean)/i

export const isAward = (item: string) => /奖|优秀|三好|标兵|[冠亚季]军|award|prize/i.test(item)

/** "国家奖学金（2023年）、英语四级" are two things; what stands in brackets is not parted. */
export const awardsOf = (lines: TextLine[] = []) =>
  paragraphsOf(lines)
    .map((text) => text.replace(LABEL, ''))
    .flatMap((text) => split(text, /[、；;](?![^（(]*[)）])/))
    .flatMap((text) => {
      const parts = split(text, /[，,](?![^（(]*[)）])/)
      return parts.every((part) => AWARD.test(part)) ? parts : [text]
    })
