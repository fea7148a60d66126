export const withoutFrame = (text: string): string =>
  text.replaceAll(/^[\s【[《「“"]+|[\s】\]》」”"|｜-]+$/gu, '')

const COUNT = '[（(]?(?:\\d+|[一二两三四五六七八九十几]+|若干|数)\\s*(?:名|人|位|个)[）)]?'
export const COUNTED = new RegExp(COUNT, 'u')
const NO_JOB =
  /届|公告|启事|信息$|简章|计划|毕业|同学|人才|人员$|员工|学生|团队|启动|岗位|职位|英才|以下|精英|要求$/u

const tidyJob = (text: string) =>
  withoutFrame(text)
    .replace(/^(?:其中|包括|包含|有|为|是|及|以及|一些|：|:)+/u, '')
    .replace(new RegExp(`^${COUNT}|\\s*${COUNT}.*$`, 'gu'), '')
    .replace(/(?:等.{0,4}|啦|了|中)$/u, '')
    .trim()

export const jobsIn = (list: string): string[] =>
  list
    .split(/(?:[、/，,|｜]|以及|(?<=\p{Script=Han})[和及与](?=\p{Script=Han}))(?![^（()）]*[)）])/u)
    .map(tidyJob)
    .filter((job) => job.length >= 2 && job.length <= 30 && !NO_JOB.test(job))

/** What stands before an item of a list: a number, or a sign of any kind. */
const MARK =
  /^(?:[（(]?(?:\d{1,2}|[一二三四五六七八九十]{1,3})\s?[)）、.．](?!\d)|0\d\s|[①-⑳]|[^\p{L}\p{N}\p{Ps}\p{Pi}\s"'])\s*/u
/** Lists within a list are numbered in another way. */
const kindOf = (line: string) =>
  (MARK.exec(line)?.[0] ?? '')
    .trim()
    .replace(/\d+|[①-⑳]/u, '1')
    .replace(/[一二三四五六七八九十]+/u, '一')
const isFirst = (line: string) => /^[（(]?(?:0?1(?!\d)|一|①)/u.test(line)
const isNumbered = (kind: string) => /[1一]/u.test(kind)

const HEADING =
  /^(?:招聘|招募|招录|实习|校招|需求|开放|热招)(?:岗位|职位)(?:[及和与].{2,6}|信息|设置|列表|名称|如下)?$/u
const headingIn = (line: string) => withoutFrame(line.replace(MARK, '')).replace(/[】：:]+$/u, '')

/** Other parts of an announcement, whose headings look like a job's name. */
const OTHER_PART = /(?:方式|流程|待遇|福利|地点|时间|条件|简介|投递|联系|说明|安排|报名|职责)$/u
const LONGEST_NAME = 20

/** 前端开发工程师：计算机相关专业, but 研究类：行业研究员 */
function namesIn(line: string): string[] {
  const [name = '', ...rest] = line.replace(MARK, '').split(/[：:]|\s*[—–]+\s*/u)
  const isGroup = name.endsWith('类') && rest.length > 0
  const isName =
    name.length <= LONGEST_NAME && !OTHER_PART.test(name) && !/[。；;！!【]/u.test(name)
  return isGroup ? jobsIn(rest.join('')) : isName ? jobsIn(name) : []
}

/** The lines that belong to the list which begins with the first of them. */
function itemsOf(lines: readonly string[]): readonly string[] {
  const kind = kindOf(lines[0] ?? '')
  if (!isNumbered(kind)) {
    const end = lines.findIndex((line) => kindOf(line) !== kind || namesIn(line).length === 0)
    return lines.slice(0, end < 0 ? undefined : end)
  }
  const items = lines.filter((line) => kindOf(line) === kind)
  const again = items.findIndex((line, place) => place > 0 && isFirst(line))
  // Duties that are numbered like the jobs can't be told from them.
  return again === 1 ? [] : items.slice(0, again < 0 ? undefined : again)
}

/** The jobs that are listed below a heading, one on each line or with what each asks for. */
export function listedJobs(text: string): string[] {
  const lines = text.split('\n').flatMap((line) => line.trim() || [])
  const place = lines.findIndex((line) => HEADING.test(headingIn(line)))
  const heading = lines[place]
  if (!heading) return []
  const below = lines.slice(place + 1)
  const end = below.findIndex((line) => kindOf(heading) !== '' && kindOf(line) === kindOf(heading))
  const items = itemsOf(below.slice(0, end < 0 ? undefined : end))
  // A site's menu has such words, too, with others below them.
  const isMenu = headingIn(heading) === heading && kindOf(items[0] ?? '') === ''
  return isMenu ? [] : items.flatMap(namesIn)
}

const NUMBERED_JOB =
  /^[\s【[]*(?:岗位|职位)\s?(?:\d{1,2}|[一二三四五六七八九十]{1,2})[\s】\]：:、.]+([^\n]{2,40})/gmu
/** 岗位1：新媒体运营 */
export const numberedJobs = (text: string): string[] =>
  [...text.matchAll(NUMBERED_JOB)].flatMap(([, name = '']) => namesIn(name))
