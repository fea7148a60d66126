export interface Control {
  ref: string
  role: string
  name: string
  value: string
  required: boolean
  checked: boolean
  /** What stands right behind it, which is how a list of a page's own shows what was chosen. */
  beside: string
}

export interface FormPage {
  url: string
  text: string
  controls: Control[]
}

const CONTROL =
  /^\[(\S+)\] (\w+)(?: ("(?:[^"\\]|\\.)*"))?(?: = ("(?:[^"\\]|\\.)*"))?(?: \((.*)\))?$/

const unquoted = (text: string | undefined) => (text ? (JSON.parse(text) as string) : '')

/** Reads a page as the agent's tools describe it: one line per control or text. */
export function readForm(description: string): FormPage | undefined {
  const start = description.indexOf('网址：')
  if (start < 0) return undefined
  const lines = description.slice(start).split('\n')
  return {
    url: lines[0]?.slice('网址：'.length) ?? '',
    text: lines.slice(1).join('\n'),
    controls: lines.flatMap((line, at) => {
      const [, ref, role = '', name, value, states = ''] = CONTROL.exec(line) ?? []
      if (!ref) return []
      const isIn = (state: string) => states.split(', ').includes(state)
      return [
        {
          ref,
          role,
          name: unquoted(name),
          value: unquoted(value),
          required: isIn('required') || /^\s*\*|\*\s*$/.test(unquoted(name)),
          checked: isIn('checked') || isIn('selected'),
          beside: /^- (.*)/.exec(lines[at + 1] ?? '')?.[1] ?? '',
        },
      ]
    }),
  }
}
