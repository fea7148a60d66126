import type { z } from 'zod'
import { parseInput } from '@/platform/server/http/envelope'
import type { OwnCalls } from '@/platform/server/http/own-calls'
import type { ServerParts } from '@/platform/server/parts'
import { askAboutChange, type RecordChange } from '@/web/model/agents/record-changes'
import type { Exchange } from '@/web/model/applications/chosen-job'
import { Conversation } from '@/web/model/calls/agents'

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

/**
 * A tool that changes something of the user's: at once where they have asked for it, else once they have
 * seen on a card what will be different. `describe` answers null where nothing would be.
 */
export const changing =
  <Input extends z.ZodType>(
    input: Input,
    describe: (
      parts: ToolParts,
      args: z.output<Input>,
      exchanges: readonly Exchange[],
    ) => RecordChange | null,
    run: (parts: ToolParts, args: z.output<Input>) => unknown,
  ): CoachTool =>
  (parts, given) => {
    const args = parseInput(input, given)
    const { said, talk, isPrivate, exchanges = [] } = parseInput(Conversation, given)
    // Where nobody else was read, nobody else can want it.
    const heard = !isPrivate && said && talk && { said, talk }
    const change = heard && describe(parts, args, exchanges)
    return (change && askAboutChange(change, heard)) ?? run(parts, args)
  }
