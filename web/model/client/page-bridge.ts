import type { z } from 'zod'

/**
 * What the desktop client offers one of its pages, declared once: the page's object, the answering
 * side and the names that the window system installs all derive from it.
 */
export interface BridgeContract {
  name: string
  calls: Record<string, BridgeMethod>
  /** What the client pushes, by the name of the method that takes the listener. */
  listeners: Record<string, z.ZodType>
}

export interface BridgeMethod {
  args: z.ZodType<unknown[]>
  answer: z.ZodType
  /** Told to a page whose arguments make no sense. */
  refusal?: string
}

type Arguments<Method extends BridgeMethod> = Extract<z.input<Method['args']>, unknown[]>

/** The object a page finds on its window. Values come as they travelled; the page parses them. */
export type PageBridge<Contract extends BridgeContract> = {
  readonly [Name in keyof Contract['calls']]: (
    ...args: Arguments<Contract['calls'][Name]>
  ) => Promise<z.input<Contract['calls'][Name]['answer']>>
} & {
  readonly [Name in keyof Contract['listeners']]: (
    listener: (value: z.input<Contract['listeners'][Name]>) => void,
  ) => () => void
}

/** The client's side. A call that the client does not answer is refused. */
export type BridgeHandlers<Contract extends BridgeContract> = {
  [Name in keyof Contract['calls']]?: (
    ...args: z.output<Contract['calls'][Name]['args']>
  ) =>
    | z.input<Contract['calls'][Name]['answer']>
    | Promise<z.input<Contract['calls'][Name]['answer']>>
}
