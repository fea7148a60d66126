import type { z } from 'zod'

/** It may depend on the rest of the record. */
type OtherWord = string | ((record: object) => string)

const others = new Map<string, OtherWord>()

/**
 * Answers of a later version may hold words that this one doesn't know. The given one, which promises
 * nothing, stands for them there, so that pages show the record all the same. Any other check refuses them.
 */
export function withOther<Word extends string>(
  words: z.ZodEnum<{ [Name in Word]: Name }>,
  other: NoInfer<Word>,
): typeof words {
  noteOther(words.options, other)
  return words
}

/** The same by the words alone, such as the kinds that a record may be of. */
export const noteOther = (words: readonly string[], other: OtherWord): void =>
  void others.set(words.join(), other)

/** What stands for the word that an issue is about. */
export function otherWordFor(issue: z.core.$ZodIssue, record: object): string | undefined {
  const known =
    issue.code === 'invalid_value' ? issue.values : 'options' in issue ? issue.options : []
  const other = others.get((known as unknown[]).join())
  return typeof other === 'function' ? other(record) : other
}
