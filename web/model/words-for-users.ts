/** What a program tells its makers, such as "NullPointerException at …", says nothing to its users. */
export const wordsForUsers = (text: string | null | undefined): string | undefined =>
  text && /\p{Script=Han}/u.test(text) ? text : undefined
