import { findDate } from './period'
import { isTest, partPapers } from './tests-taken'
import { joinLines, type TextLine } from './text-line'

const split = (text: string, separator: RegExp) =>
  text
    .split(separator)
    .map((piece) => piece.trim())
    .filter(Boolean)

/** "通过会计、审计、税法 3 科" is one thing. */
const NOT_PASSED = String.raw`(?<!通过[^；;]{0,40}(?=[^；;]{0,40}[\d一二两三四五六]\s*[科门]))`
/** A date belongs to what stands before its comma. */
const SEPARATOR = String.raw`(?:[,，](?!\s*(?:19|20)\d{2}(?:\s*[.年/-]|$))|[、;；|｜\t]|\s[/·•]\s|\s{2,})`
const OUTSIDE_BRACKETS = '(?![^（(]{0,80}[)）])'
const BETWEEN = new RegExp(SEPARATOR + OUTSIDE_BRACKETS + NOT_PASSED)

export const splitList = (text: string) => split(text, BETWEEN)

/** In a list a line that begins with a date tells of something new, however full the one above is. */
const opensItem = ({ text }: TextLine, before: TextLine | undefined) =>
  /^(?:19|20)\d{2}\s*[年./-]/.test(text) && !/[，,、（(:：于]$/.test(before?.text ?? '')

/** A date on a line of its own belongs to what it stands below, or above where the list begins so. */
function withDates(lines: TextLine[]): TextLine[] {
  const isDate = ({ text }: TextLine) => findDate(text)?.rest === ''
  const [first] = lines
  if (!first || !lines.some(isDate)) return lines
  const isAbove = isDate(first)
  const joined: TextLine[] = []
  let date = ''
  for (const line of isAbove ? lines : lines.toReversed()) {
    const { text } = line
    if (isDate(line)) date = text
    else {
      // What stands below its date may go on in the next line.
      const dated = isAbove
        ? { ...line, text: `${date}\t${text}` }
        : { ...line, text: `${text}\t${date}`, room: Infinity }
      joined.push(date ? dated : line)
      date = ''
    }
  }
  return isAbove ? joined : joined.toReversed()
}

/** What stands well apart on a line is parted by `gap`. */
const paragraphsOf = (lines: TextLine[] = [], gap = ' ') => {
  const dated = withDates(lines)
  const items = dated.map((line, at) => ({
    ...line,
    isItem: line.isItem || opensItem(line, dated[at - 1]),
  }))
  return split(joinLines(items, gap), /\n/)
}

/** "编程语言：", but not "2024年：". */
const LABEL = /^(?!(?:19|20)\d{2})[^:：]{1,12}[:：]\s*/
/** "AutoCAD：熟练 | 24个月" names a skill, then how well it is known. */
const RATED =
  /^[^:：]{1,20}[:：]\s*(?:精通|熟练|良好|一般|熟悉|掌握|了解|入门)(?=\s*(?:$|[|｜\t，,。]))/

/** "能熟练使用" and "（熟练）" say how well a skill is known, "等办公软件" what kind it is. */
const ABILITY =
  /^(?:本人|能够?|可以?|具备|具有)?(?:较?(?:熟练|熟悉|精通|掌握|了解|擅长|会|基本))*地?的?(?:使用|运用|应用|操作|掌握|用(?=[A-Za-z]))?(?:常用|各类|基本|基础)?(?:办公软件|设计软件|软件)?(?=[\s\p{Letter}])\s*/u
const RATING =
  /\s*(?:[（(](?:精通|熟练|熟悉|掌握|了解|良好|一般|入门|基础)[)）]|\s(?:精通|熟练|熟悉|掌握|了解|良好|一般|入门)|[★☆●○]+)$/
const KIND =
  /(?<![甲乙丙丁])等(?:常用|常见|主流|相关|专业|基本|各类)*(?:办公|设计|财务|工程|制图|编程|分析|统计|剪辑)*(?:软件|工具|语言|框架|技术|技能|数据库|平台)*$/

/** "JMeter 编写接口测试" and "Linux 常用命令" name a tool and what it is used for. */
const USE =
  /(?<=^[A-Za-z][\w.+#]*) ?(?:编写|进行|开发|完成|制作|搭建|实现|处理|常用|基本|命令|脚本).*$/

/** Names of tools that go on after a blank. */
const GOES_ON =
  /(?<=\b(?:Adobe|Microsoft|MS|Visual|Spring|Power|Google|Apache|Final|Final Cut|Cinema|After|Premiere|Studio|Amazon|Unreal|Ruby|Objective)) | (?=(?:Pro|Boot|Studio|Code|Effects|BI|Cloud|JS|Office|Engine|Query|Server|\d[\w.]*)\b)/g

/** "Photoshop Illustrator InDesign": tools side by side, as tags leave them. */
function partTags(item: string): string[] {
  const tags = item.replace(GOES_ON, '\u00A0').split(' ')
  const areNames = tags.length > 2 && tags.every((tag) => /^[A-Z][\w.+#\u00A0-]*$/.test(tag))
  return areNames ? tags.map((tag) => tag.replaceAll('\u00A0', ' ')) : [item]
}

/** What stands well apart on a line goes on in no other. */
const withTagsApart = (lines: TextLine[]) =>
  lines.map((line, at) => ({
    ...line,
    isItem: line.isItem || /\t/.test(lines[at - 1]?.text ?? ''),
  }))

/** "AutoCAD：熟练 | 广联达：良好" */
function ratedIn(text: string): string[] | undefined {
  const parts = text.split(/\s*[|｜\t]\s*/)
  const names = parts.flatMap(
    (part) =>
      /^([^:：]{1,20})[:：]\s*(?:精通|熟练|良好|一般|熟悉|掌握|了解|入门)$/.exec(part)?.[1] ?? [],
  )
  return parts.length > 1 && names.length === parts.length ? names : undefined
}

/** What lines such as "编程语言：熟悉 Python、SQL" list. */
export const itemsOf = (lines: TextLine[] = []) =>
  paragraphsOf(withTagsApart(lines), '\t')
    .flatMap((text) => ratedIn(text) ?? [text])
    // A score may stand well apart from its test.
    .map((text) => text.replace(/\t(?=[\d.]+ ?分?(?:\t|$))/g, ' '))
    .flatMap((text) => {
      const unlabelled = text.replace(LABEL, '')
      // "CET-6：531" is a test and its score.
      return (
        RATED.exec(text)?.[0] ?? splitList(isTest(text) && !isTest(unlabelled) ? text : unlabelled)
      )
    })
    // "C/C++", but not "TCP/IP"
    .flatMap((item) =>
      /^(?!TCP|CI|UI|A\/B|I\/O|PL)[\w.+#]+(?:\/[\w.+#]+)+$/i.test(item) && !isTest(item)
        ? item.split('/')
        : [item],
    )
    .flatMap(partPapers)
    .flatMap((item) => item.split(/(?<=\p{Script=Han}|\w) ?[和及与] ?(?=[A-Z][\w.+#]*(?: |$))/u))
    .flatMap(partTags)
    .map((item) =>
      item
        .replace(/[。.]$/, '')
        .replace(ABILITY, '')
        .replace(USE, '')
        .replace(KIND, '')
        // "西班牙语专业八级 良好" tells the mark of a test.
        .replace(isTest(item) ? '' : RATING, ''),
    )
    .filter(Boolean)

export const isAward = (item: string) =>
  /奖|助学金|最佳|优秀|先进|三好|标兵|[冠亚季]军|award|prize/i.test(item)
