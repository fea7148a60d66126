export interface Control {
  ref: string
  role: string
  name: string
  value: string
  required: boolean
  checked: boolean
  /** The texts to choose from, where the control has them at hand. */
  options: string[]
}

export interface FormPage {
  url: string
  text: string
  controls: Control[]
}

const CONTROL =
  /^\[(\S+)\] (\w+)(?: ("(?:[^"\\]|\\.)*"))?(?: = ("(?:[^"\\]|\\.)*"))?(?: \(([^)]*)\))?(?: 可选：(.*))?$/

const STAR = /^\s*[*✱]|[*✱]\s*$/
/** Some captions stand before their field, and bear its star. */
const isStarred = (line = '', name: string) =>
  STAR.test(line.slice(2)) && line.slice(2).replaceAll(/[*✱\s]/g, '') === name.replaceAll(/\s/g, '')

const unquoted = (text: string | undefined) => (text ? (JSON.parse(text) as string) : '')

/** Reads a page as the agent's tools describe it: one line per control or text. */
export function readForm(description: string): FormPage | undefined {
  const start = description.search(/^网址：/m)
  if (start < 0) return undefined
  const lines = description.slice(start).split('\n')
  return {
    url: lines[0]?.slice('网址：'.length) ?? '',
    text: lines.slice(1).join('\n'),
    controls: lines.flatMap((line, at) => {
      const [, ref, role = '', name, value, states = '', options = ''] = CONTROL.exec(line) ?? []
      if (!ref) return []
      const isIn = (state: string) => states.split(', ').includes(state)
      return [
        {
          ref,
          role,
          name: unquoted(name),
          value: unquoted(value),
          required:
            isIn('required') ||
            STAR.test(unquoted(name)) ||
            isStarred(lines[at - 1], unquoted(name)),
          checked: isIn('checked') || isIn('selected'),
          options: options.split('、').filter(Boolean),
        },
      ]
    }),
  }
}
