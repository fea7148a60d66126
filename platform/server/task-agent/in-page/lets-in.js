import pageSending from '@/platform/page-controls/sending.js'

/**
 * Whether a button belongs to the field of a login code, and lets its user in with it: they stand in a
 * small box, where nothing else is to be filled in, and no application goes out by it.
 */
export default function letsIn(button, field) {
  const MOST_FIELDS = 3
  let box = button.parentElement
  while (box && !box.contains(field)) box = box.parentElement
  const fields = [...(box?.querySelectorAll('input, select, textarea') ?? [])].filter(
    (one) =>
      !/^(hidden|checkbox|radio|button|submit|image)$/.test(one.type) &&
      one.maxLength !== 1 &&
      one.checkVisibility(),
  )
  return Boolean(box) && fields.length <= MOST_FIELDS && !pageSending().saysSubmit(button)
}
