import type { Context } from 'hono'
import { z } from 'zod'
import { answer, readBody, Refusal } from './http/envelope'
import { streamedAnswer, wholeAnswer } from './model/answer-stream'
import { applicationScript } from './model/application-script'
import { ChatRequest, readTurn, type ScriptReply, type TurnView } from './model/chat-request'
import { coachTools } from './model/coach-tools'
import { conversationScript } from './model/conversation-script'
import { askRealModel } from './model/real-model'
import { signedIn, type OldResource, type ServerParts } from './parts'

const Route = z.object({ provider: z.string(), model: z.string() })
const scripted = { provider: 'local', model: 'scripted' }

async function complete(
  c: Context,
  { realModel }: ServerParts,
  script: (turn: TurnView) => ScriptReply,
): Promise<Response> {
  const { signal } = c.req.raw
  if (realModel) {
    return askRealModel(realModel, await c.req.json<object>(), signal).catch(() => {
      throw new Refusal(502, '无法连接模型服务')
    })
  }
  const request = await readBody(c, ChatRequest)
  const reply = script(readTurn(request))
  return request.stream
    ? streamedAnswer(request.model, reply, signal)
    : c.json(wholeAnswer(request.model, reply))
}

/** The model that agents talk to, and the job assistant's tools. */
export const modelRoutes: OldResource = (api, parts) => {
  api.get('/desktop-agent/model', (c) => {
    signedIn(c, parts)
    const { realModel } = parts
    return answer(c, Route, realModel ? { provider: 'own', model: realModel.name } : scripted)
  })
  api.post('/desktop-agent/assistant/llm/chat/completions', (c) => {
    signedIn(c, parts)
    return complete(c, parts, conversationScript)
  })
  api.post('/desktop-agent/applications/:id/llm/chat/completions', (c) => {
    parts.tasks.get(c.req.param('id'), signedIn(c, parts).uid)
    return complete(c, parts, applicationScript)
  })
  api.post('/desktop-agent/tools/:name', async (c) => {
    const { uid } = signedIn(c, parts)
    const name = c.req.param('name')
    const tool = Object.hasOwn(coachTools, name) ? coachTools[name] : undefined
    if (!tool) throw new Refusal(404, '请求的资源不存在')
    const args = await readBody(c, z.record(z.string(), z.unknown()))
    return answer(c, z.unknown(), tool(parts, uid, args))
  })
}
