import { z } from 'zod'
import type { PageLink } from './page-link'

const SELECTS = `[...document.querySelectorAll('select')].map((select) => ({
  label: [...(select.labels ?? [])].map((label) => label.innerText).join(' ')
    + ' ' + (select.getAttribute('aria-label') ?? ''),
  options: [...select.options].map(({ text, value }) => ({ text: text.trim(), value })),
}))`
const Selects = z.array(
  z.object({
    label: z.string(),
    options: z.array(z.object({ text: z.string(), value: z.string() })),
  }),
)

/**
 * A page shows an option's text, but choosing it takes its value. Lists named like the control
 * come first; when they differ on the value, there is none to trust.
 */
export async function findOptionValue(link: PageLink, name: string, text: string) {
  const selects = await link.evaluate(Selects, SELECTS)
  const named = selects.filter(({ label }) => name && label.includes(name))
  const values = (named.length > 0 ? named : selects).flatMap(({ options }) =>
    options.filter((option) => option.text === text.trim()).map(({ value }) => value),
  )
  return new Set(values).size === 1 ? values[0] : undefined
}
