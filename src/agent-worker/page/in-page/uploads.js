import { textOf } from './controls.js'
import { fieldsIn, hasSize, tidy, upFrom, usedIn } from './drawn.js'
import { numberOf } from './references.js'

const BUTTONS = 'button, a, label, [role=button], input[type=button], input[type=submit]'
/** Sends what was chosen; others choose it, or say how. */
const UPLOADS =
  /^[^\p{L}]*(开始|立即|确认|确定)?上传(到服务器|文件|附件|简历|图片|照片)?$|^upload$/iu
const CHOOSES = /选择|选取|浏览|添加|browse|choose|select/i
const MOST_LEVELS = 5
const HIGHEST = 240

/** Tells files of the same name apart. */
export const contentOf = ({ files }) =>
  [...files].map(({ size, lastModified }) => `${size} ${lastModified}`).join()

/** What went up from each field by a press of its button; some keep the file, too. */
const sent = new WeakMap()
const heard = new WeakSet()

export const wasUploaded = (field) => sent.get(field) === contentOf(field)

/** Where a button of its own sends what was chosen in a field: that button, as long as it has to be pressed. */
export function uploaderOf(field) {
  const content = contentOf(field)
  if (!content || wasUploaded(field)) return null
  const isOwn = (at) =>
    fieldsIn(at).every((one) => one === field || /button|submit|file/.test(one.type)) &&
    at.getBoundingClientRect().height < HIGHEST
  const own = [...upFrom(field)].slice(1, MOST_LEVELS).findLast(isOwn)
  const buttons = [...(own?.querySelectorAll(BUTTONS) ?? [])].filter(
    (one) => hasSize(one) && !one.contains(field),
  )
  const isWhole = (one) => one.type === 'submit' && usedIn(one.form ?? one).length > 2
  const button = buttons.findLast((one) => UPLOADS.test(textOf(one) || tidy(one.value)))
  // A field out of sight may be opened by a button that says the same.
  const isOpened =
    hasSize(field) || field.closest('label') || buttons.some((one) => CHOOSES.test(textOf(one)))
  if (!button || !isOpened || isWhole(button)) return null
  const note = () => sent.set(field, contentOf(field))
  if (!heard.has(button)) button.addEventListener('click', note, true)
  heard.add(button)
  return button
}

export const uploaderFor = (field) => {
  const button = uploaderOf(field)
  return button && String(numberOf(button))
}
