import type { Bridge, BridgeCall, CallAnswerer } from '@/platform/shell'
import type { BridgeContract, BridgeHandlers } from '@/web/model/client/page-bridge'

const UNKNOWN = '操作无效'

/** What the window system installs in the page. */
export function bridgeOf(
  { name, calls, listeners }: BridgeContract,
  { origin, values }: Pick<Bridge, 'origin' | 'values'> = {},
): Bridge {
  return {
    name,
    calls: Object.keys(calls),
    listeners: Object.keys(listeners),
    ...(origin !== undefined && { origin }),
    ...(values && { values }),
  }
}

/** `checkSender` throws when the call comes from anywhere but the bridge's own page. */
export function answerBridge<Contract extends BridgeContract>(
  contract: Contract,
  checkSender: (call: BridgeCall) => void,
  handlers: BridgeHandlers<NoInfer<Contract>>,
): CallAnswerer {
  return async (call) => {
    checkSender(call)
    const { method, args } = call
    const known = Object.hasOwn(contract.calls, method) ? contract.calls[method] : undefined
    const handle = handlers[method] as ((...args: unknown[]) => unknown) | undefined
    if (!known || !handle) throw new Error(UNKNOWN)
    const given = known.args.safeParse(args)
    if (!given.success) throw new Error(known.refusal ?? UNKNOWN)
    return handle(...given.data)
  }
}
