import { parseInput, Refusal } from '@/platform/server/http/envelope'
import { resource } from '@/platform/server/http/resource'
import { isSystemCheckMessage, nothingLeftText } from '@/web/model/agents/message-texts'
import { modelCalls } from '@/web/model/calls/agents'
import { streamedAnswer, wholeAnswer } from './answer-stream'
import { applicationScript } from './application-script'
import { ChatRequest, readTurn, say, type ScriptReply, type TurnView } from './chat-request'
import { conversationScript } from './conversation-script'
import { askRealModel, WrongSetting } from './real-model'

const scripted = { provider: 'local', model: 'scripted' }

interface Asked {
  body: unknown
  request: Request
}

/** The model that agents talk to. */
export const modelRoutes = resource(modelCalls, ({ store, realModel, log }) => {
  async function complete(
    { body, request: { signal } }: Asked,
    script: (turn: TurnView) => ScriptReply,
  ) {
    if (realModel) {
      return askRealModel(realModel, body as object, signal).catch((error: unknown) => {
        if (signal.aborted) throw error
        log(String(error))
        // The user's login is in order, whatever the provider thinks of the key.
        if (error instanceof WrongSetting)
          throw new Refusal(403, '模型服务的设置有误，请联系管理员')
        throw new Refusal(502, '无法连接模型服务')
      })
    }
    const chat = parseInput(ChatRequest, body)
    const turn = readTurn(chat)
    // A script ends where it has nothing left to do.
    const isUrged = isSystemCheckMessage(turn.userText)
    const reply = isUrged ? say(nothingLeftText) : script(turn)
    return chat.stream
      ? streamedAnswer(chat.model, reply, signal)
      : Response.json(wholeAnswer(chat.model, reply))
  }

  return {
    route: () => (realModel ? { provider: 'own', model: realModel.name } : scripted),
    assist: (call) => complete(call, conversationScript),
    apply({ uid, id, ...call }) {
      store.tasks.own(uid, id)
      return complete(call, applicationScript)
    },
  }
})
