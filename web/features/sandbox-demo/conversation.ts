import { type ArtifactKey, type DemoEvent, type DemoStep, demoSteps } from './demo-script'

interface HistoryEntry {
  stepId: string
  events: DemoEvent[]
  artifact: ArtifactKey | undefined
}

/** What the conversation holds so far: each step's events, then what it has produced. */
export function historyOf(current: DemoStep, shown: readonly DemoEvent[]): HistoryEntry[] {
  const ids = new Set(shown.map(({ id }) => id))
  return demoSteps.slice(0, demoSteps.indexOf(current) + 1).map((step) => {
    const events = step.events.filter(({ id }) => ids.has(id))
    const isOver = step !== current || events.length === step.events.length
    return { stepId: step.id, events, artifact: isOver ? step.artifact : undefined }
  })
}
