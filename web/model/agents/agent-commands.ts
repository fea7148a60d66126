import { z } from 'zod'
import { AttentionTodo } from '@/web/model/applications/attention'
import { SubmissionConfirmation } from '@/web/model/applications/task'
import { JsonObject } from '@/web/model/field-types'
import type { CloudCommand } from './cloud-commands'
import { AskUserQuestion } from './question'

/** All that an agent may ask of the main process. */
export const AgentAction = z.enum([
  // Its pages.
  'tabs',
  'cdp_connect',
  'observe',
  'screenshot',
  'click',
  'fill',
  'select',
  'scroll',
  'press',
  // Its task, and its user's data on the server.
  'task_hook',
  'agent_api',
  'coach_tool',
  'application_status',
  'start_application',
  'start_applications',
])
export type AgentAction = z.infer<typeof AgentAction>

/**
 * What an agent asks the main process to do. Only the action is checked on arrival: whoever
 * carries it out looks at the other fields, so that a refusal reaches the agent in its own words.
 */
export const AgentCommand = z.looseObject({ action: z.string() })
export type AgentCommand = z.infer<typeof AgentCommand>

/** Answer of `observe`. Each line of the snapshot is one node as JSON, `ref` on those to act on. */
export const PageObservation = z.object({
  tabId: z.string(),
  url: z.string(),
  title: z.string(),
  snapshot: z.string(),
})
export type PageObservation = z.infer<typeof PageObservation>

/** Answer of `tabs`, whatever its operation. */
export const TaskTabs = z.object({
  active: z.string().nullish(),
  tabs: z.array(z.object({ id: z.string(), url: z.string(), title: z.string() })),
})
export type TaskTabs = z.infer<typeof TaskTabs>

/** Answer of `cdp_connect`: a debugging endpoint that knows the task's own tabs only. */
export const DebuggingEndpoint = z.object({ endpoint: z.url({ protocol: /^ws$/ }) })
export type DebuggingEndpoint = z.infer<typeof DebuggingEndpoint>

/** Answer of `agent_api` and `coach_tool`; exactly one member is there. */
export const WorkbenchReply = z.union([
  z.object({ unauthenticated: z.literal(true) }),
  z.object({ refused: z.literal(true) }),
  z.object({ unsupported: z.literal(true) }),
  z.object({ rejected: z.string() }),
  z.object({ result: z.unknown().optional() }),
])
export type WorkbenchReply = z.infer<typeof WorkbenchReply>

/**
 * Stands in an answer for what was not done: it is neither the user's wish nor known to be harmless, so
 * that they are asked first. What they agree to passes when it is asked for again.
 */
export const AskFirst = z.looseObject({
  askFirst: z.array(AskUserQuestion),
  /** What they have been asked before, and don't want. */
  declined: z.array(z.string()).default([]),
})
export type AskFirst = z.infer<typeof AskFirst>

/** The fields of a `task_hook` command, by its `hook`. */
export const TaskHook = z.discriminatedUnion('hook', [
  z.object({ hook: z.literal('attention'), value: AttentionTodo.nullish() }),
  z.object({
    hook: z.literal('confirmation'),
    value: SubmissionConfirmation.nullish(),
    attention: AttentionTodo.nullish(),
  }),
  z.object({
    hook: z.literal('manual_submission'),
    value: z.object({ kind: z.string(), instructions: z.string() }),
  }),
  z.object({
    hook: z.literal('task_details'),
    details: z.object({ company: z.string().nullish(), jobPosition: z.string().nullish() }),
  }),
  /** To be kept with the task, and handed to whoever goes on with it. */
  z.object({ hook: z.literal('form'), form: z.unknown() }),
  /** Where a form is about to be filled in; answered with the question that comes before it, if any. */
  z.object({
    hook: z.literal('form_place'),
    url: z.string(),
    /** An identity number or a file goes there. */
    isPaper: z.boolean(),
    /** Pages in which the user has been at work. */
    pressed: z.array(z.string()).default([]),
  }),
  z.object({ hook: z.literal('submission'), url: z.string() }),
  /** Fails where nothing can have been sent yet. */
  z.object({ hook: z.literal('sent') }),
  z.object({ hook: z.literal('replay_action'), marker: JsonObject }),
  z.object({ hook: z.literal('profile'), profile: z.unknown() }),
])
export type TaskHook = z.infer<typeof TaskHook>

/** Answer of the `confirmation` hook in the cloud; a desktop client only answers that it is noted. */
export const ConfirmationAnswer = z.object({
  /** The user has approved of the very same before: the agent goes on. */
  isApproved: z.boolean().default(false),
  /** In what the form differs from the one that they have approved. */
  changes: z.array(z.string()).default([]),
})
export type ConfirmationAnswer = z.infer<typeof ConfirmationAnswer>

/** A command as an agent's program writes it. */
export type AgentAsk =
  | { action: Exclude<AgentAction, 'task_hook'>; [field: string]: unknown }
  | ({ action: 'task_hook' } & z.input<typeof TaskHook>)
  | ({ action: 'cloud' } & CloudCommand)
