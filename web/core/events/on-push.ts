import type { z } from 'zod'
import type { Push } from '@/web/model/calls/call'
import { readAnswer } from '@/web/model/read-answer'
import type { Unsubscribe } from './event-channels'
import { SseService } from './event-stream'

/**
 * Hears what the server tells unasked: onPush(feedbackPushes.replied, (thread) => …). `id` names the
 * record on a channel that has one for each.
 */
export function onPush<One extends Push>(
  { channel: pattern, event, payload: schema }: One,
  take: (payload: z.output<One['payload']>, id: string) => void,
): Unsubscribe {
  return SseService.subscribeWildcard(pattern, event, (channel, payload) => {
    const read = readAnswer(schema, payload)
    if (read.success) take(read.data as z.output<One['payload']>, channel.slice(pattern.length - 1))
    else console.error(`Unreadable event ${event} of ${channel}:`, read.error)
  })
}
