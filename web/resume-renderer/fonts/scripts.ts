import type { ResumeDocument } from '@/web/model/resume/document'
import type { ScriptKey } from './catalog'

/** Traditional Chinese can't be told from simplified by its letters: only the locale says it. */
const SCRIPTS: readonly [ScriptKey, RegExp][] = [
  ['hangul', /[\uAC00-\uD7AF\u1100-\u11FF\u3130-\u318F\uA960-\uA97F]/u],
  ['kana', /[\u3040-\u309F\u30A0-\u30FF\u31F0-\u31FF]/u],
  ['han-simplified', /[\u3400-\u4DBF\u4E00-\u9FFF\uF900-\uFAFF]/u],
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

/** Pictographs that every font for texts has, and those that the Chinese ones have as well. */
const TEXT_SYMBOLS = /[©®™‼⁉]/gu
const CHINESE_SYMBOLS = /[©®™‼⁉↔↕↖↗↘↙▪▫▶◀☀☁☂☃☎☝☯♀♂♠♣♥♦♨♻⚠✂➡⤴⤵⬅⬆⬇]/gu

/**
 * The writing systems of a résumé, in the order in which they first appear. A "®" or a "☎" alone is
 * no reason to fetch emoji from outside, on which the print would depend.
 */
export function detectScripts(document: ResumeDocument): Set<ScriptKey> {
  const found = new Set<ScriptKey>()
  const symbols = hasCjkText(document) ? CHINESE_SYMBOLS : TEXT_SYMBOLS
  for (const text of textsOf(document)) {
    const letters = text.replaceAll(symbols, '')
    for (const [key, pattern] of SCRIPTS) if (pattern.test(letters)) found.add(key)
  }
  return found
}

const EMOJI =
  /\p{Extended_Pictographic}|\p{Emoji_Modifier}|\p{Regional_Indicator}|\u200D|\u20E3|\uFE0F/gu

/** What is left when the font for emoji can't be had: symbols that fonts for texts have stay. */
export const withoutEmoji = (text: string): string =>
  text.replaceAll(EMOJI, (symbol) => (symbol.search(CHINESE_SYMBOLS) < 0 ? '' : symbol))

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
