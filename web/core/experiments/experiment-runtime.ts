import { z } from 'zod'
import { createFlights } from '@/web/model/single-flight'
import {
  assignExperimentVariant,
  type ExperimentAssignment,
  type ExperimentRollout,
  ExperimentRolloutTable,
} from '@/web/model/usage/experiment'

const KEY = 'vandu:experiment-runtime'
const FRESH = 15_000
const TIMEOUT = 1_500

const Rollouts = z.object({ experiments: ExperimentRolloutTable })
const Answer = z.union([z.object({ result: Rollouts }).transform(({ result }) => result), Rollouts])

function readStored(): ExperimentRolloutTable {
  try {
    return ExperimentRolloutTable.parse(JSON.parse(localStorage.getItem(KEY) ?? '{}'))
  } catch {
    return {}
  }
}

function writeStored(config: ExperimentRolloutTable): void {
  try {
    localStorage.setItem(KEY, JSON.stringify(config))
  } catch {
    // The next page load starts without it.
  }
}

export interface VariantChoice<Variant extends string> extends ExperimentAssignment<Variant> {
  entry: ExperimentRollout | null
}

/** How the operators steer experiments at the moment; the last known word holds when nobody answers. */
export function createExperimentRuntime() {
  let config = readStored()
  let loadedAt = 0
  const share = createFlights()

  async function load(): Promise<ExperimentRolloutTable> {
    try {
      const signal = AbortSignal.timeout(TIMEOUT)
      const reply = await fetch('/api/experiments/runtime', { cache: 'no-store', signal })
      if (!reply.ok) return config
      config = Answer.parse(await reply.json()).experiments
      loadedAt = Date.now()
      writeStored(config)
    } catch {
      // Late, unreachable or unreadable.
    }
    return config
  }

  async function loadExperimentRuntime(force = false): Promise<ExperimentRolloutTable> {
    if (!force && loadedAt > 0 && Date.now() - loadedAt < FRESH) return config
    return share('load', load)
  }

  /** Gives the first load of the page a moment, never more than `bound` milliseconds. */
  async function waitForExperimentRuntime(bound = 250): Promise<ExperimentRolloutTable> {
    if (loadedAt > 0) return config
    const loading = loadExperimentRuntime()
    if (bound > 0) await Promise.race([loading, new Promise((done) => setTimeout(done, bound))])
    return config
  }

  function experimentVariantFor<Variant extends string>(
    key: string,
    subjectId: string,
    control: Variant,
    treatment: Variant,
    fallback?: (subjectId: string) => Variant,
  ): VariantChoice<Variant> {
    const entry = config[key] ?? null
    if (!entry && fallback) {
      return { variant: fallback(subjectId), trackExposure: true, entry }
    }
    return { ...assignExperimentVariant(key, subjectId, control, treatment, entry), entry }
  }

  return {
    currentExperimentConfig: () => config,
    loadExperimentRuntime,
    waitForExperimentRuntime,
    experimentVariantFor,
  }
}

export const {
  currentExperimentConfig,
  loadExperimentRuntime,
  waitForExperimentRuntime,
  experimentVariantFor,
} = createExperimentRuntime()
