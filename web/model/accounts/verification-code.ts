/** The code in what was typed or pasted, be it the whole message; at most 8 characters. */
export function normalizeVerificationCode(text: string): string {
  const compact = text.replace(/[\s-]/g, '')
  const code = /^[A-Za-z0-9]*$/.test(compact) ? compact : /\d{4,8}/.exec(compact)?.[0]
  return (code ?? compact.replace(/[^A-Za-z0-9]/g, '')).slice(0, 8)
}

/** A code that somebody tells in a conversation, as it is or in the words of its message. */
export function toldCode(text: string): string | undefined {
  const compact = text.replace(/(?<=[A-Za-z\d])[\s-]+(?=[A-Za-z\d])/g, '')
  const found = compact.match(/(?<![A-Za-z\d])(?=[A-Za-z]*\d)[A-Za-z\d]{4,8}(?![A-Za-z\d])/g) ?? []
  const [code = ''] = found
  const others = compact.replace(code, '').match(/[\p{L}\d]/gu) ?? []
  const isMeant = others.length <= 4 || /码|code/i.test(text)
  return found.length === 1 && isMeant ? code : undefined
}

/** Stands in the message that a code came with, which some paste whole. */
const SENT_WITH = /【|有效|泄露|告诉|告知|转发|本人操作/

/** What somebody has said in one breath with a code. */
export function saidBeside(text: string, code: string): string {
  if (SENT_WITH.test(text)) return ''
  const isOther = (clause: string) =>
    !/码|code/i.test(clause) && !clause.replaceAll(/[\s-]/g, '').includes(code)
  return text
    .split(/[，,。；;！!\n]+/)
    .filter((clause) => clause.trim() && isOther(clause))
    .join('，')
}
