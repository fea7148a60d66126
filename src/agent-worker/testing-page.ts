import type { AgentCommand } from '@/web/model/agent-commands'

export interface FormField {
  role: string
  name: string
  value?: string
  required?: boolean
}

/** A page with a form, as the client's browser shows it to an agent. For tests. */
export function formPage(fields: FormField[], texts: string[] = []) {
  let looks = 0
  let refs = new Map<string, FormField>()

  function observe() {
    looks += 1
    refs = new Map(fields.map((field, at) => [`tab:e${looks}_${at + 1}`, field]))
    const controls = [...refs].map(([ref, { role, name, value, required = false }]) => ({
      ref,
      role,
      name,
      value,
      properties: [{ name: 'required', value: { type: 'booleanOrUndefined', value: required } }],
    }))
    const lines = texts.map((name) => ({ role: 'StaticText', name, properties: [] }))
    const snapshot = [...controls, ...lines].map((line) => JSON.stringify(line)).join('\n')
    return { tabId: 'tab', url: 'https://jobs.example/apply', title: '网申', snapshot }
  }

  function use({ action, ref, value }: AgentCommand) {
    const field = refs.get(String(ref))
    // Every action makes the references stale.
    refs = new Map()
    if (!field) throw new Error('ref 已失效，请重新 observe')
    if (action === 'fill') field.value = String(value)
    return { ok: true }
  }

  return {
    fields,
    texts,
    carryOut: (command: AgentCommand) => (command.action === 'observe' ? observe() : use(command)),
  }
}
