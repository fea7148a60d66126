import { z } from 'zod'
import { SubmitResult } from '@/web/model/agents/cloud-commands'
import { pageTexts, sentTexts } from '@/web/model/agents/model-texts'
import { letsIn, sendsCode } from '@/web/model/applications/form-words'
import type { openPage } from './page/tools'
import { textsOf } from './page/view'
import { agentTool, type AgentTools, ModelText, type ToolParts } from './tools'

/** What an agent is told of its press on the last button. */
const pressed = {
  yes: { text: `${sentTexts.yes}请核对结果。`, movesOn: true },
  no: { text: sentTexts.no, isError: true },
  unclear: {
    text: `${sentTexts.unclear}网页明确显示投递成功才算成功，否则用 hand_over_submission 请用户核对。`,
    movesOn: true,
  },
}

const SENDS_CODE = /验证码|校验码|动态码|code/i

/** What a page has said to a press, and shows no more: its thanks, or why it has taken nothing. */
export function toldOf(passed: readonly string[], now: string): string[] {
  const gone = passed.filter((text) => !now.includes(text))
  return gone.length > 0 ? [[pageTexts.passed, ...gone.map((text) => `- ${text}`)].join('\n')] : []
}

/** Steps that a user cannot do in a picture of the page. */
export function cloudTools(
  { ask }: ToolParts,
  { page, findSpot, hearPress, nodeIdOf }: ReturnType<typeof openPage>,
  notePage: () => Promise<void>,
): AgentTools {
  const ref = ModelText.describe('元素编号，如 12')
  const numberIn = (text: string) => /\d+/.exec(text)?.[0] ?? ''
  const nameOf = (text: string) =>
    page.seen?.nodes.find((node) => node.ref === numberIn(text))?.name ?? ''
  const placeOf = (text: string) =>
    (page.seen?.nodes ?? [])
      .filter((node) => node.ref)
      .findIndex(({ ref: one }) => one === numberIn(text))
  /** What an agent takes for the button of a login may be one that sends a form. */
  const isEntry = (button: string) => letsIn(nameOf(button), page.seen && textsOf(page.seen))

  return {
    submit_application: agentTool({
      description:
        '用户确认投递之后，点击把申请表发出去的那个按钮。只能用于已经确认的申请表，发出后不能再用；网页弹出窗口再问一次是否提交时，也用它点窗口里的确定。',
      input: z.object({ ref }),
      trace: '正在提交申请',
      async run({ ref: button }) {
        // It is compared with what the user has approved.
        await notePage()
        const spot = await findSpot(numberIn(button))
        if (!spot) return { text: '这个按钮现在点不到，请重新 observe', isError: true }
        page.notePress(numberIn(button))
        const submit = { action: 'cloud', step: 'submit', ...spot } as const
        const { done, said } = await hearPress(numberIn(button), () => ask(submit))
        const { sent, notice } = SubmitResult.parse(done)
        const passed = [...(notice ? [notice] : []), ...said]
        if (passed[0]) page.noteSaid(passed[0])
        const now = await page.changes()
        if (sent === 'yes') page.noteAnswered(passed)
        // What a site says of a form that it has refused may be gone soon.
        await notePage().catch(() => {})
        const { text, ...rest } = pressed[sent]
        return { text: [text, ...toldOf(passed, now), now].join('\n\n'), ...rest }
      },
    }),
    request_code: agentTool({
      description:
        '网站用短信或邮箱验证码登录，或者申请表要验证手机号、邮箱时，先填好手机号或邮箱，再调用：系统点击获取验证码，请用户给出验证码，填进输入框，再点登录。申请表只填验证码，不会提交。你不会看到验证码。',
      input: z.object({
        ref: ref.describe('填验证码的输入框'),
        by: z.enum(['sms', 'email']),
        to: z.string().describe('收验证码的手机号或邮箱'),
        button: ref.optional().describe('「获取验证码」按钮；之前的验证码仍有效时不填'),
        login: ref.optional().describe('填好验证码后要点的「登录」按钮；登录时必填'),
      }),
      trace: '正在请你填写验证码',
      async run({ ref: field, by, to, button, login: last }) {
        const isBeside = button !== undefined && placeOf(button) === placeOf(field) + 1
        if (button && !SENDS_CODE.test(nameOf(button)) && !sendsCode(nameOf(button), isBeside)) {
          return { text: '这不是获取验证码的按钮', isError: true }
        }
        // One within a form is no login, for which others at its site would wait.
        await notePage().catch(() => {})
        const asked = {
          by,
          to,
          backendNodeId: await nodeIdOf(numberIn(field)),
          ...(button && { button: await nodeIdOf(numberIn(button)) }),
          ...(last && isEntry(last) && { login: await nodeIdOf(numberIn(last)) }),
        }
        const answer = await ask({ action: 'cloud', step: 'code', ...asked })
        const { notice } = z.object({ notice: z.string().default('') }).parse(answer ?? {})
        return {
          text: `已请用户填写验证码。${notice && `${notice}\n`}用一句话告诉用户，然后结束本轮。`,
          handsOver: true,
        }
      },
    }),
  }
}
