const RECRUITING =
  /(20\d\d|\d\d)?\s*届?\s*(校园|社会|人才|实习生?)?(招聘|招募)(官网|网站|平台|系统|门户|中心)?$|careers?$|jobs?$/i
const TITLE_PARTS = /\s*[-|_–—·｜]\s*/
const GENERIC =
  /^(首页|登录|注册|招聘|(校园|社会)招聘|职位(详情|列表)?|岗位(详情|列表)?|申请(表|成功)?|加入我们|(正在)?(加载|跳转)中?[.…]*|loading\W*)$/i

const isEmployer = (text: string) =>
  /(公司|集团|银行|[分支]行|大学|学院|医院|研究[院所])$/u.test(text)
/** 总行岗位 heads a list of them. */
const NO_JOB = /招聘|招募|公告|启事|简章|欢迎|登录|^[\d￥¥]|(?:岗位|职位|表|简历)$/u

export interface JobNames {
  employer: string
  job: string
}

/** 校招职位 7 - 示例企业校园招聘; 示例企业校园招聘 - 产品经理; 示例企业 - 校园招聘 */
export function namesInTitle(title: string): JobNames {
  const parts = title.split(TITLE_PARTS).filter(Boolean)
  const names = parts.map((part) => part.replace(RECRUITING, '').trim())
  const [first = ''] = names
  const last = names.slice(1).findLast((name) => name !== '' && !GENERIC.test(name))
  const isSite = first !== parts[0]
  if (last && isSite && first !== '') return { employer: first, job: last }
  if (last) return { employer: last, job: first }
  const isEmployers = parts.length > 1 || isSite
  return { employer: isEmployers && !GENERIC.test(first) ? first : '', job: '' }
}

/** Whether an opening may be called so. */
export const isJobName = (text: string, employer: string): boolean =>
  text.length > 1 &&
  text.length <= 40 &&
  !GENERIC.test(text) &&
  !NO_JOB.test(text) &&
  !isEmployer(text) &&
  !(employer !== '' && text.includes(employer))
