import type { Call, CallInput, CallResult, CallTable } from './call'

type Ask<One extends Call, Options> = (
  ...args: object extends CallInput<One>
    ? [input?: CallInput<One>, options?: Options]
    : [input: CallInput<One>, options?: Options]
) => Promise<CallResult<One>>

export type Api<Table extends CallTable, Options = never> = {
  readonly [Name in keyof Table]: Ask<Table[Name], Options>
}

/** What a caller has handed over: the path's names, and these where the call has them. */
export type AskedParts = Record<string, unknown> & { query?: object; body?: unknown; form?: object }

/** A table's calls as functions, over whatever can carry one call and its answer. */
export function callsThrough<Table extends CallTable, Options = never>(
  table: Table,
  ask: (call: Call, input: AskedParts, options?: Options) => Promise<unknown>,
): Api<Table, Options> {
  const asks = Object.entries(table).map(([name, call]) => [
    name,
    async (input: AskedParts = {}, options?: Options) => ask(call, input, options),
  ])
  return Object.fromEntries(asks) as Api<Table, Options>
}

/** An upload as it travels. */
export function formOf(fields: object): FormData {
  const form = new FormData()
  for (const [name, value] of Object.entries(fields) as [string, unknown][]) {
    for (const one of Array.isArray(value) ? value : [value]) {
      if (one instanceof Blob) form.append(name, one)
      else if (one !== undefined && one !== null) form.append(name, String(one))
    }
  }
  return form
}
