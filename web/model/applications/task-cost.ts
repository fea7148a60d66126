import { z } from 'zod'
import { CountInt } from '@/web/model/field-types'

/** In yuan; null when a price is missing. */
const CostCny = z.number().nullable()

export const TaskBrowserCost = z.object({
  seconds: CountInt,
  sessions: CountInt,
  provider: z.string().nullable(),
  /** Whether the time is an estimate. */
  estimated: z.boolean(),
  costCny: CostCny,
})
export type TaskBrowserCost = z.infer<typeof TaskBrowserCost>

export const TaskModelCost = z.object({
  calls: CountInt,
  inputTokens: CountInt,
  cacheReadTokens: CountInt,
  cacheWriteTokens: CountInt,
  outputTokens: CountInt,
  reasoningTokens: CountInt,
  models: z.array(z.string()),
  costCny: CostCny,
})
export type TaskModelCost = z.infer<typeof TaskModelCost>

export const TaskCost = z.object({
  browser: TaskBrowserCost,
  model: TaskModelCost,
  totalCny: CostCny,
  /** What had no cost rate. */
  missingPrices: z.array(z.string()),
})
export type TaskCost = z.infer<typeof TaskCost>

const Price = z.number().min(0)

/** Yuan per million tokens. */
export const ModelCostRate = z.strictObject({
  inputPerMTokens: Price,
  cacheReadPerMTokens: Price,
  outputPerMTokens: Price,
  offPeakMultiplier: z.number().gt(0).max(1),
})
export type ModelCostRate = z.infer<typeof ModelCostRate>

export const CostRateTable = z.strictObject({
  currency: z.literal('CNY'),
  models: z.record(z.string(), ModelCostRate),
  /** Yuan per hour, by provider. */
  sandboxHourly: z.record(z.string(), Price),
})
export type CostRateTable = z.infer<typeof CostRateTable>
