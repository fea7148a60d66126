import { z } from 'zod'
import { apiClient } from '@/web/core/api/api-client'
import { apiPath } from '@/web/core/api/api-path'
import { type FeedbackCreate, FeedbackThread } from '@/web/model/feedback'
import { PositiveInt } from '@/web/model/field-types'

export const submitFeedback = async (form: FeedbackCreate) =>
  apiClient.post('/feedback', form, { result: z.object({ id: PositiveInt }) })

export const listMyFeedback = async () =>
  (
    await apiClient.get(
      '/feedback/mine',
      {},
      { result: z.object({ items: z.array(FeedbackThread) }) },
    )
  ).result

export const sendFeedbackMessage = async (id: number, content: string) =>
  (await apiClient.post(apiPath`/feedback/${id}/messages`, { content }, { result: FeedbackThread }))
    .result

export const markFeedbackRead = async (id: number) => apiClient.post(apiPath`/feedback/${id}/read`)
