/**
 * What a page answers to a press for which it sends nothing: it says beside a field what is wrong there, or
 * asks for more. One that only wants somebody to wait does neither.
 */
export default function pageRefusal(fields) {
  /** @type {Element | null} */
  let button = null
  let isInvalid = false
  /** What stood beside each field before the press. */
  let before = new Map()

  /** Of the fields' own parts of the form, without the numbers of a clock. */
  function textsBeside() {
    const shown = fields().filter((one) => one.checkVisibility())
    const isOwn = (part) =>
      !part.contains(button) && shown.filter((one) => part.contains(one)).length === 1
    return new Map(
      shown.map((field) => {
        let part = field
        while (part.parentElement && isOwn(part.parentElement)) part = part.parentElement
        return [field, part.innerText.replace(/\d+/g, '')]
      }),
    )
  }

  return {
    notePress(target) {
      button = target
      isInvalid = false
      before = textsBeside()
    },
    noteInvalid: () => void (isInvalid = true),
    hasRefused: () =>
      button !== null &&
      (isInvalid || [...textsBeside()].some(([field, text]) => before.get(field) !== text)),
  }
}
