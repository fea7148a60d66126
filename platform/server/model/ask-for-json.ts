import { z } from 'zod'
import { askRealModel, type RealModel } from './real-model'

const PATIENCE = 90_000
const MOST_LETTERS = 30_000

const Completion = z.object({
  choices: z.array(z.object({ message: z.object({ content: z.string() }) })).min(1),
})

/** What the model makes of a text, as JSON; throws when it does not answer or answers anything else. */
export async function askForJson(
  model: RealModel,
  instructions: string,
  text: string,
  temperature = 0,
): Promise<unknown> {
  const messages = [
    { role: 'system', content: instructions },
    { role: 'user', content: text.slice(0, MOST_LETTERS) },
  ]
  const request = { messages, temperature }
  const response = await askRealModel(model, request, AbortSignal.timeout(PATIENCE))
  if (!response.ok) throw new Error(`status ${response.status}`)
  const { content } = Completion.parse(await response.json()).choices[0]!.message
  // Many models wrap what they are asked for in a code block or a word of their own.
  return JSON.parse(content.slice(content.indexOf('{'), content.lastIndexOf('}') + 1))
}
