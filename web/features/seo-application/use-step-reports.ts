import { type SeoJobSelection, seoFlowVersion } from '@/web/core/tracking/seo-embed'
import { useTracking } from '@/web/core/tracking/use-tracking'
import { TrackingEventType, type UsageEventName } from '@/web/model/usage/usage-event-names'

export type ViewStep = 'preview' | 'prepare' | 'login'
export type Step =
  | ViewStep
  | 'resume_selected'
  | 'resume_rejected'
  | 'authenticated'
  | 'application_handoff'
  | 'continuation_failed'

/** Speaks to the job page around this frame; pages of other sites hear nothing. */
export const tellPage = (message: Record<string, unknown>) =>
  window.parent.postMessage(message, window.location.origin)

export function useStepReports(jobId: number, held: () => SeoJobSelection | null) {
  const { track } = useTracking()

  function note(eventType: UsageEventName, metadata: Record<string, unknown> = {}): void {
    const experiment = held()?.experiment
    void track({
      eventType,
      metadata: {
        jobId,
        flowVersion: seoFlowVersion,
        ...(experiment && { experiment }),
        ...metadata,
      },
    })
  }

  function report(step: Step, reason?: string): void {
    tellPage({ type: 'vandu-seo-step', step })
    note(TrackingEventType.SEO_INLINE_STEP, { step, ...(reason && { reason }) })
  }

  return { note, report }
}
