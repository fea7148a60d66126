import type { Maker } from './maker'
import * as letters from './words/letters'
import { majors } from './words/schools'

/** Who pastes their résumé into a chat says a word before it, and another one behind. */
export function putGreeting({ dice: { pick }, names, sheet }: Maker, isFarewell: boolean) {
  const text = pick(isFarewell ? letters.chatFarewells : letters.chatGreetings)
    .replace('{post}', () => names.post())
    .replace('{school}', () => names.school())
  sheet.put('letter', 't', text)
}

/** Kept in the résumé's file, it tells none of its facts. */
export function putLetter(maker: Maker) {
  const { dice, dates, name, sheet } = maker
  const { chance, int, pick, some } = dice
  const isEnglish = maker.isEnglish || chance(0.15)
  const names = isEnglish ? { ...maker.names, ...maker.names.english } : maker.names
  const [greetings, texts, farewells] = isEnglish
    ? [letters.englishGreetings, letters.englishLetterTexts, letters.englishFarewells]
    : [letters.greetings, letters.letterTexts, letters.farewells]
  const filled = (text: string) =>
    text
      .replace('{school}', () => names.school())
      .replace('{major}', () => (isEnglish ? names.english.major() : pick(majors)))
      .replace('{org}', () => names.employer())
      .replace(/\{(?:post|clubPost)\}/, () => names.post())
      .replace('{phone}', `13${int(100000000, 999999999)}`)
  const put = (text: string) => sheet.putText('letter', text)

  const isTitled = chance(0.6)
  if (isTitled) sheet.put('letter', 'H', pick(letters.letterTitles))
  if (!isTitled || chance(0.85)) put(pick(greetings))
  const perParagraph = int(1, 3)
  const told = some(texts, int(1, 8)).map(filled)
  for (let at = 0; at < told.length; at += perParagraph) {
    put(told.slice(at, at + perParagraph).join(isEnglish ? ' ' : ''))
  }
  if (chance(0.15)) return
  put(pick(farewells))
  if (!isEnglish && chance(0.4)) put('敬礼！')
  put((isEnglish || chance(0.6) ? '' : pick(letters.signers)) + name)
  if (chance(0.5))
    put(isEnglish ? dates.day() : `${int(2022, 2027)}年${int(1, 12)}月${int(1, 28)}日`)
}
