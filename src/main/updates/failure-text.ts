const LONGEST = 300

/** What is said in English below, in words for whoever asked for the update. */
const WORDS: [RegExp, string][] = [
  [/^(fetch failed|terminated)$/, '无法连接更新服务器，请检查网络'],
  [/^.*aborted due to timeout.*$/, '更新服务器没有及时回应'],
  [/^.*\bJSON\b.*$/s, '更新服务器的回答无法识别'],
  [/^Agent download HTTP /, '更新服务器 HTTP '],
  [/^(Unexpected )?Agent .*$/, '执行器更新校验不符'],
]

/** Of what went wrong, as far as a dialog has room for it. */
export function failureText(error: unknown): string {
  const message = error instanceof Error ? error.message : String(error)
  return WORDS.reduce((text, [known, words]) => text.replace(known, words), message).slice(
    0,
    LONGEST,
  )
}
