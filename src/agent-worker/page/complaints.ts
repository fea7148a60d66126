import { plain } from './places'

/** What a page has said while a field was filled in, and whether it lay over the rest of the page. */
export interface Message {
  text: string
  isOver: boolean
}

/** What sites do by themselves, and what has gone well. */
const GOES_WELL =
  /成功|(解析|识别|读取|上传|导入)完成|已自动|^(数据|内容|草稿|信息|系统)?已(?!经?被|存在|注册|使用|占用|满|截止|停|过|达)|^正在|中[.…。]*$|通过$|可用$|saved|loading/i
const REFUSES =
  /不(?!限|超过)|[未勿错误]|无效|非法|正确|[须仅]|只能|重复|已(经?被|存在|注册|使用|占用|满)|过[长短]|太[长短多少]|(?<!不)超[过出]|invalid|incorrect|error|already|must|(can)?not\b/i
/** Whether a page only tells that all is well, or that it is at work. */
export const isGoodNews = (text: string): boolean => GOES_WELL.test(text) && !REFUSES.test(text)

/** A list that has nothing to offer says nothing about the field. */
const FINDS_NOTHING = /^(暂?无|没有|未找到|no )/i
/** Stands in lists until something is chosen there. */
const ASKS = /^请(选择|输入|填写)?$/

/**
 * Whether a site refuses by it what was filled in. What it lays over the page as a field is left it says for
 * a reason; beside a field there are hints, too.
 */
export function isComplaint({ text, isOver }: Message): boolean {
  const said = plain(text)
  if (FINDS_NOTHING.test(said) || ASKS.test(said)) return false
  return REFUSES.test(said) || (isOver && !GOES_WELL.test(said))
}
