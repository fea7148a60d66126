import type { TurnView } from './chat-request'
import type { Control } from './form-page'

const KINDS = /简历|成绩单|照片|证件照|作品|证书|附件/g
const OTHERWISE = /换|改[成为用]|替|重新上传|重传/
const FILE_NAME = /[^\s，。；：、「」]+\.(?:pdf|docx?|txt|png|jpe?g)/i

/** What the user may have uploaded, the chosen résumé first. */
const filesOf = ({ system }: TurnView) =>
  [...system.matchAll(/^- (.+)（编号 (.+?)）(.*)$/gm)].map(([, name = '', id = '', kind = '']) => ({
    name,
    id,
    isResume: /简历|resume/.test(name + kind),
  }))

/** The résumé that the user needn't send once more. */
export const knownResume = (turn: TurnView) => filesOf(turn).find(({ isResume }) => isResume)?.name

/** A file that was sent for this very field, else the résumé, else what the user has just sent along. */
export function fileFor(turn: TurnView, told: string): string | undefined {
  const [, given] = /附件编号 (.+?)）/.exec(told) ?? []
  const [, sent] = /（随消息附上：(.+?)(?:、.*)?）/.exec(turn.userText) ?? []
  const files = filesOf(turn)
  return (
    given ?? (files.find(({ isResume }) => isResume) ?? files.find((one) => one.name === sent))?.id
  )
}

/** The user wants another file in this field than the one that it holds. */
export function isToBeReplaced({ role, name, value }: Control, { userText }: TurnView): boolean {
  const isMeant = () => (userText.match(KINDS) ?? []).some((kind) => name.includes(kind))
  return role === 'file' && value !== '' && OTHERWISE.test(userText) && isMeant()
}

const namedIn = (turn: TurnView) => filesOf(turn).find(({ name }) => turn.userText.includes(name))

/** The user names a file that nobody has. */
export const isFileUnknown = (turn: TurnView): boolean =>
  FILE_NAME.test(turn.userText) && !namedIn(turn)

/** The file that the user names or has sent along; without any, the résumé that is now the chosen one. */
export function replacementFor({ value }: Control, turn: TurnView): string | undefined {
  if (isFileUnknown(turn)) return undefined
  const chosen = filesOf(turn).find(({ name, isResume }) => isResume && !value.includes(name))
  return (namedIn(turn) ?? chosen)?.id
}
