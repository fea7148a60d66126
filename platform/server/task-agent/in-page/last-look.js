const FIELDS =
  'select, textarea, input:not([type=hidden], [type=checkbox], [type=button], [type=submit])'

/** Those of other sites tell nothing. */
const documentsIn = (page) => [
  page,
  ...[...page.querySelectorAll('iframe, frame')].flatMap(({ contentDocument }) =>
    contentDocument ? documentsIn(contentDocument) : [],
  ),
]

/** A page without fields of its own may show the whole form once more, and ask whether to send it. */
export default function lastLook() {
  const all = documentsIn(document)
  const hasFields = all.some((one) => one.querySelector(FIELDS))
  return hasFields ? '' : all.map(({ body }) => body?.innerText ?? '').join('\n')
}
