import type { z } from 'zod'
import { parseInput } from '@/platform/server/http/envelope'
import type { OwnCalls } from '@/platform/server/http/own-calls'
import type { ServerParts } from '@/platform/server/parts'

/** What a tool of the job assistant stands on. */
export interface ToolParts extends ServerParts {
  uid: number
  /** The server's calls in the user's name: what changes something passes the same checks as theirs. */
  calls: OwnCalls
}

export type CoachTool = (parts: ToolParts, given: unknown) => unknown

/** A tool with what it takes; the agent learns what is wrong with anything else. */
export const tool =
  <Input extends z.ZodType>(
    input: Input,
    run: (parts: ToolParts, args: z.output<Input>) => unknown,
  ): CoachTool =>
  (parts, given) =>
    run(parts, parseInput(input, given))
