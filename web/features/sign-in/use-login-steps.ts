import { useTracking } from '@/web/core/tracking/use-tracking'
import type { LoginRequest } from '@/web/model/accounts/login'

export type RegistrationEntry = NonNullable<LoginRequest['registrationEntry']>

/** Reports how far a visitor came through the form. */
export function useLoginSteps(registrationEntry: RegistrationEntry) {
  const { track } = useTracking()
  const reported = new Set<string>()

  function step(name: string): void {
    const metadata = { step: name, registrationEntry }
    void track({ eventType: 'auth_flow_step', metadata })
  }
  function stepOnce(name: string): void {
    if (reported.has(name)) return
    reported.add(name)
    step(name)
  }
  return { step, stepOnce }
}
