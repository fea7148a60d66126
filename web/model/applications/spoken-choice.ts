const YES =
  /^(是|对|有|具有|持有|要|需要|行|好|可以|能|会|愿意|同意|接受|服从|没问题|ok|yes)(的|过|啊|吧|呀|哦|并继续)*$/i
const NO =
  /^(否|无|不|没|不是|没有|不要|不需要|不行|不能|不会|不可以|不愿意|不同意|不接受|不服从|no)(的|过|啊|吧|呀|哦)*$/i
const DENIES = /^(否|无|不|没|未|非)/

/** What one of two opposite choices is called. */
export const isDenial = (name: string): boolean => DENIES.test(name)

/** Of 是否统招 and 接受出差 these are 统招 and 出差: "两段都是统招" says yes to it. */
const coreOf = (question: string) =>
  question.replaceAll(/是否|有无|能否|可否|接受|服从|愿意|[（(].*|[^\p{L}]/gu, '')

/**
 * 没有 means 无 or 否, 服从 means 是: where a question has two opposite choices, the one that is meant.
 * Nothing for any other answer or question.
 */
export function spokenChoice(
  options: readonly string[],
  said: string,
  question = '',
): string | undefined {
  const [text, names] = [said.trim(), options.filter(Boolean)]
  const [denials, others] = [names.filter(isDenial), names.filter((name) => !isDenial(name))]
  if (names.includes(text) || denials.length !== 1 || others.length !== 1) return undefined
  // "是，都是统招"
  const [first = ''] = text.split(/[，,。；;\s]/)
  if (NO.test(first)) return denials[0]
  if (YES.test(first)) return others[0]
  const core = coreOf(question)
  if (core.length < 2 || !text.includes(core)) return undefined
  return /[不没无非未]/.test(text) ? denials[0] : others[0]
}
