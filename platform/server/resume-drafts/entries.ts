/** Every entry of a draft has an id of its own, the same one each time. */
export const entriesOf = <Entry, Item extends object>(
  section: string,
  entries: readonly Entry[] | undefined,
  write: (entry: Entry) => Item,
) =>
  (entries ?? []).map((entry, index) => ({
    id: `${section}-${index + 1}`,
    hidden: false,
    ...write(entry),
  }))

export const joined = (separator: string, ...texts: (string | null | undefined)[]): string =>
  texts.flatMap((text) => text?.trim() || []).join(separator)

export const link = (url: string | null | undefined = '') => ({
  url: url ?? '',
  label: '',
  inlineLink: false,
})

/** "2023年9月", "2023.9" and "2023-09-01" as résumés read them; other texts stay as they are. */
export const monthOf = (text: string | null | undefined): string =>
  (text ?? '')
    .trim()
    .replace(/^(\d{4})\s*[-./年]\s*(\d{1,2})(?!\d).*$/, (_, year: string, month: string) =>
      [year, month.padStart(2, '0')].join('-'),
    )
    .replace(/^(\d{4})年$/, '$1')

interface Span {
  start_time?: string | null | undefined
  end_time?: string | null | undefined
  is_current?: string | null | undefined
}

export const periodOf = ({ start_time: start, end_time: end, is_current: current }: Span) =>
  joined(' - ', monthOf(start), current === '是' ? '至今' : monthOf(end))
