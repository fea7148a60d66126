import { z } from 'zod'

const HotLink = z.object({
  href: z.string(),
  label: z.string(),
  /** Open positions behind the link */
  count: z.number().optional(),
})
const List = z.array(HotLink).default([])

/** The public job pages that visitors look for most. */
export const HotLinks = z.object({
  companies: List,
  campusCities: List,
  directions: List,
  internCities: List,
  guides: List,
  reports: List,
})
export type HotLinks = z.infer<typeof HotLinks>
