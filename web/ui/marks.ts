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

/** What a state asks of the user, or the mark of a kind. */
export type Tone = 'neutral' | 'accent' | 'success' | 'warning' | 'danger' | Mark

export const toneFills: Record<Tone, string> = {
  ...markFills,
  neutral: 'bg-ink-faint',
  accent: 'bg-accent',
  success: 'bg-success',
  warning: 'bg-mark-sand',
  danger: 'bg-danger',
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

export const toneTints: Record<Tone, string> = {
  ...markTints,
  neutral: 'bg-sunken text-ink-soft',
  accent: 'bg-accent-soft text-accent-strong',
  success: 'bg-success-soft text-success',
  warning: 'bg-warning-soft text-warning',
  danger: 'bg-danger-soft text-danger',
}
