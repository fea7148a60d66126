/**
 * "• 负责…", "- 负责…", "1. 负责…", "（2）负责…", "③负责…": how people write lists into plain texts. Office
 * programs keep their bullets among the private characters.
 */
const MARK =
  /^(?:[*•·‧⁃∙①-⓿■-➿\uE000-\uF8FF]\uFE0F?\s*|[-–—]\s*(?!\d)|[(（]?\d{1,2}[.、)）]\s*(?!\d))/

export const hasListMark = (line: string) => MARK.test(line)

export const withoutListMark = (line: string) => line.replace(MARK, '')

const escaped = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

/** A plain line as rich text. */
export const paragraph = (text: string) => `<p>${escaped(text)}</p>`
