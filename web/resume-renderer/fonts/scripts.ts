import type { ResumeDocument } from '@/web/model/resume/document'
import { printable } from '@/web/resume-renderer/layout/printable'
import type { ScriptKey } from './catalog'

/** Signs that the Chinese fonts have and few others. */
const SIGNS = '\\u2190-\\u21FF\\u2460-\\u27BF⤴⤵⬅⬆⬇'

/** Traditional Chinese can't be told from simplified by its letters: only the locale says it. */
const SCRIPTS: readonly [ScriptKey, RegExp][] = [
  ['hangul', /[\uAC00-\uD7AF\u1100-\u11FF\u3130-\u318F\uA960-\uA97F]/u],
  ['kana', /[\u3040-\u309F\u30A0-\u30FF\u31F0-\u31FF]/u],
  ['han-simplified', new RegExp(`[\\u3400-\\u4DBF\\u4E00-\\u9FFF\\uF900-\\uFAFF${SIGNS}]`, 'u')],
  ['han-rare', /[\u{20000}-\u{3FFFF}]/u],
  ['arabic', /[\u0600-\u06FF\u0750-\u077F\u08A0-\u08FF\uFB50-\uFDFF\uFE70-\uFEFC]/u],
  ['hebrew', /[\u0590-\u05FF\uFB1D-\uFB4F]/u],
  ['thai', /[\u0E00-\u0E7F]/u],
  ['emoji', /[\u{1F1E6}-\u{1F1FF}]|\u20E3|\p{Extended_Pictographic}/u],
]

const CJK_LETTER =
  /(?=[\p{Script=Han}\p{Script=Katakana}\p{Script=Hiragana}\p{Script=Hangul}\p{Script=Bopomofo}])[\p{Lo}\p{Nl}\p{So}\p{Lm}]/u

export function hasCjkText(document: ResumeDocument): boolean {
  for (const text of textsOf(document)) if (CJK_LETTER.test(text)) return true
  return false
}

/** Pictographs that fonts for texts have. */
const TEXT_SYMBOLS = /[©®™‼⁉↔↕↖↗↘↙▪▫▶◀☀☁☂☃☎☝☯♀♂♠♣♥♦♨♻⚠✂➡⤴⤵⬅⬆⬇]/gu

/**
 * The writing systems of a résumé, in the order in which they first appear. A "®" or a "☎" alone is
 * no reason to fetch emoji from outside, on which the print would depend.
 */
export function detectScripts(document: ResumeDocument): Set<ScriptKey> {
  const found = new Set<ScriptKey>()
  for (const written of textsOf(document)) {
    const text = printable(written)
    const letters = text.replaceAll(TEXT_SYMBOLS, '')
    for (const [key, pattern] of SCRIPTS) {
      if (pattern.test(key === 'emoji' ? letters : text)) found.add(key)
    }
  }
  return found
}

const EMOJI =
  /\p{Extended_Pictographic}|\p{Emoji_Modifier}|\p{Regional_Indicator}|\u200D|\u20E3|\uFE0F/gu
const EMOJI_RUNS = new RegExp(`(?=[^\\u200D\\u20E3\\uFE0F])(?:${EMOJI.source})+`, 'gu')

/** What is left when the font for emoji can't be had: symbols that fonts for texts have stay. */
export const withoutEmoji = (text: string): string =>
  text.replaceAll(EMOJI, (symbol) => (symbol.search(TEXT_SYMBOLS) < 0 ? '' : symbol))

/** What `withoutEmoji` takes out of a text: neighbours together, as they were typed. */
export const emojiIn = (text: string): string[] =>
  text.replaceAll(TEXT_SYMBOLS, ' ').match(EMOJI_RUNS) ?? []

/** All that stands in a résumé. */
export function* textsOf({ basics, summary, sections, customSections }: ResumeDocument) {
  yield* textsWithin([basics, summary, sections, customSections])
}

function* textsWithin(value: unknown): Generator<string> {
  if (typeof value === 'string') yield value
  else if (typeof value === 'object' && value !== null) {
    for (const part of Object.values(value)) yield* textsWithin(part)
  }
}

const LANGUAGE_SCRIPTS = new Map<string, ScriptKey>([
  ['zh', 'han-simplified'],
  ['ja', 'kana'],
  ['ko', 'hangul'],
  ['th', 'thai'],
  ['he', 'hebrew'],
  ['yi', 'hebrew'],
  ['ar', 'arabic'],
  ['fa', 'arabic'],
  ['ur', 'arabic'],
  ['ps', 'arabic'],
  ['ug', 'arabic'],
])

export function localeScript(locale: string): ScriptKey | undefined {
  const [language = '', ...rest] = locale.toLowerCase().split(/[-_]/)
  const traditional = rest.some((part) => ['hant', 'tw', 'hk', 'mo'].includes(part))
  if (language === 'zh' && traditional) return 'han-traditional'
  return LANGUAGE_SCRIPTS.get(language)
}
