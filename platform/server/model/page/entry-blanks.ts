import { bare, type Entry, type EntryList, REMOVES } from './entry-lists'
import { type Control, type FormPage, isField } from './form-page'

const FEWEST = 2

/** The fields of a list's next entry, which stand open in the form itself. */
export interface Blank {
  list: EntryList
  own: Control[]
  keep: Control
  fields: Control[]
}

/**
 * Old pages have a table, and below it a field for each of its columns with a button that adds what stands
 * there: the head of the table names the fields.
 */
export function findBlanks({ text, controls }: FormPage): Blank[] {
  const lines = text.split('\n')
  const placeOf = ({ ref }: Control) => lines.findIndex((line) => line.startsWith(`[${ref}] `))
  const isPressed = ({ role }: Control) => role === 'button' || role === 'clickable'
  const isOther = (one: Control) => one.choices !== undefined || one.role === 'boxes'
  const single = controls.filter((one) => !isOther(one))
  return single.flatMap((keep, at): Blank[] => {
    const before = single.slice(0, at)
    const fields = before.slice(before.findLastIndex((one) => !isField(one)) + 1)
    if (!isPressed(keep) || fields.length < FEWEST) return []
    const isHead = (_: string, top: number) =>
      fields.every(({ name }, column) => bare(lines[top + column]) === bare(name))
    const head = lines.findIndex(isHead)
    if (head < 1) return []
    const entries: Entry[] = []
    let texts: string[] = []
    for (const line of lines.slice(head + fields.length, placeOf(fields[0]!))) {
      const remove = single.find(({ ref }) => line.startsWith(`[${ref}] `))
      if (!remove) texts.push(line.slice(2))
      else if (REMOVES.test(remove.name.trim())) {
        entries.push({ head: texts.join(' '), more: [], edit: remove, remove, isBrief: true })
        texts = []
      }
    }
    const list = { title: lines[head - 1]!.slice(2), add: keep, entries, isEmpty: false }
    const own = controls.filter((one) => fields.includes(one) || !isField(one))
    return [{ list, own, keep, fields }]
  })
}
