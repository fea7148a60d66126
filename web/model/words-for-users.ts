/**
 * What a program tells its makers, such as "NullPointerException at …", says nothing to its users. It may quote them
 * in their own language: "Duplicate entry '前端' for key …".
 */
export const wordsForUsers = (text: string | null | undefined): string | undefined =>
  text && /\p{Script=Han}/u.test(text.replaceAll(/(["'`]).*?\1/g, '')) ? text : undefined
