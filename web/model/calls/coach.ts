import {
  CoachBrowserState,
  CoachMessagePage,
  CoachMessageQuery,
  CoachMessageRequest,
  CoachSession,
  CoachSessionPage,
  CoachSessionQuery,
  CoachSessionRename,
  CoachStopQuery,
} from '@/web/model/agents/coach'
import { MessageDelta, TaskMessage } from '@/web/model/applications/task-message'
import type { CallTable, PushTable } from './call'
import { taskBrowserCalls } from './task-browsers'

/** An agent ends its step, and a browser opens, before these answer. */
const patience = 90_000

/** The conversations with the job assistant in the web workbench. */
export const coachCalls = {
  messages: { method: 'GET', path: '/coach', query: CoachMessageQuery, result: CoachMessagePage },
  sessions: {
    method: 'GET',
    path: '/coach/sessions',
    query: CoachSessionQuery,
    result: CoachSessionPage,
  },
  /** A new conversation, or the current one while nothing was said in it. */
  create: { method: 'POST', path: '/coach/sessions', result: CoachSession },
  rename: {
    method: 'PATCH',
    path: '/coach/sessions/:id',
    body: CoachSessionRename,
    result: CoachSession,
  },
  /** Answers the conversation that took the message: a new one when the shown one had expired. */
  say: { method: 'POST', path: '/coach/message', body: CoachMessageRequest, result: CoachSession },
  stop: {
    method: 'POST',
    path: '/coach/stop',
    query: CoachStopQuery,
    result: CoachSession,
    patience,
  },
} satisfies CallTable

/**
 * The assistant's browser in one conversation. It is shown like a task's, with `/coach/sessions` in
 * place of `/apply/tasks`.
 */
export const coachBrowserCalls = {
  read: { method: 'GET', path: '/coach/sessions/:id/browser', result: CoachBrowserState },
  act: {
    method: 'POST',
    path: '/coach/sessions/:id/browser/:action',
    result: CoachBrowserState,
    patience,
  },
  /** Starts the desktop around it, which its `viewUrl` shows. */
  startDesktop: { method: 'POST', path: '/coach/sessions/:id/browser/desktop', patience },
  offerStream: { ...taskBrowserCalls.offerStream, path: '/coach/sessions/:id/browser/direct' },
  reportStream: {
    ...taskBrowserCalls.reportStream,
    path: '/coach/sessions/:id/browser/direct/report',
  },
} satisfies CallTable

const channel = 'coach:*'

export const coachPushes = {
  message: { channel, event: 'message', payload: TaskMessage },
  messageDelta: { channel, event: 'message.delta', payload: MessageDelta },
  update: { channel, event: 'update', payload: CoachSession },
  browser: { channel, event: 'browser', payload: CoachBrowserState },
} satisfies PushTable
