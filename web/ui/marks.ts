/** One order for all marks that tell kinds apart: stages, event kinds, the parts of a chart. */
export const marks = ['sky', 'sand', 'plum', 'moss', 'rose', 'slate'] as const
export type Mark = (typeof marks)[number]

/** The colour of the nth kind; more than six cannot be told apart, so they start again. */
export const markAt = (index: number): Mark => marks[index % marks.length] ?? 'slate'

export const markFills: Record<Mark, string> = {
  sky: 'bg-mark-sky',
  sand: 'bg-mark-sand',
  plum: 'bg-mark-plum',
  moss: 'bg-mark-moss',
  rose: 'bg-mark-rose',
  slate: 'bg-mark-slate',
}

/** A ground for words and initials of that kind. */
export const markTints: Record<Mark, string> = {
  sky: 'bg-mark-sky/14 text-ink',
  sand: 'bg-mark-sand/14 text-ink',
  plum: 'bg-mark-plum/14 text-ink',
  moss: 'bg-mark-moss/14 text-ink',
  rose: 'bg-mark-rose/14 text-ink',
  slate: 'bg-mark-slate/14 text-ink',
}
