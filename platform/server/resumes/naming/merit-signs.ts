import type { Topic } from './name-lines'

/** Awards, skills and papers stand under each other's headings: one model tells them apart. */
export const MERITS = ['honor', 'skill', 'cert'] satisfies Topic[]

/** What the section is about tells of what it lists. */
export const signOfMerits = (section: (typeof MERITS)[number]) => `u${section}`
