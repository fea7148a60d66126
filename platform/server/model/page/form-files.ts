import type { TurnView } from '@/platform/server/model/chat-request'
import { fileHead, stepHead, stepTexts } from '@/web/model/agents/model-texts'
import { SENT_ALONG } from '@/web/model/agents/said-before'
import type { Control } from './form-page'

const KINDS = /简历|成绩单|照片|证件照|作品|证书|附件/g
const OTHERWISE = /换|改[成为用]|替|重新上传|重传/
const FILE_NAME = /[^\s，。；：、「」]+\.(?:pdf|docx?|txt|png|jpe?g)/i

/** Cameras and phones name their pictures by a number. */
const isLonePicture = (name: string) =>
  /\.(jpe?g|png)$/i.test(name) && !/成绩|证|学籍|作品|奖|简历|截图|screenshot|resume/i.test(name)

const FILE = new RegExp(`^${fileHead('(.+)', '(.+?)')}(.*)$`, 'gm')

/** What the user may have uploaded, the chosen résumé first. */
const filesOf = ({ system }: TurnView) =>
  [...system.matchAll(FILE)].map(([, name = '', id = '', kind = '']) => ({
    name,
    id,
    isResume: /简历|resume/.test(name + kind),
    isPhoto: /照片|证件照|photo/i.test(name + kind) || isLonePicture(name),
  }))

export const asksForPhoto = ({ name }: Control) => /照片|证件照|一寸|二寸|photo/i.test(name)

export const SENT_PICTURE = new RegExp(`${SENT_ALONG}.*\\.(jpe?g|png)`, 'i')
export const SENT_TEXT = new RegExp(`${SENT_ALONG}.*\\.(pdf|docx?)`, 'i')

/** Says so once one wants to go on without. */
export const wantsPhoto = (text: string) => /请上传.{0,4}照/.test(text)

/** Where a page doesn't show that somebody has just chosen one, their word counts, until it asks for one. */
export const isPhotoGiven = ({ heard, userText }: TurnView, text: string): boolean =>
  heard.some((one) => one.startsWith('网站要上传证件照')) &&
  !wantsPhoto(text) &&
  /^已完成|[传选]好了/.test(userText)

/** The résumé that the user needn't send once more. */
export const knownResume = (turn: TurnView) => filesOf(turn).find(({ isResume }) => isResume)?.name
export const knownPhoto = (turn: TurnView) => filesOf(turn).find(({ isPhoto }) => isPhoto)?.name

const FIRST_SENT = new RegExp(`${SENT_ALONG}(.+?)(?:、.*)?）`)

/** A file that was sent for this very field, else the résumé, else what the user has just sent along. */
export function fileFor(turn: TurnView, told: string, field?: Control): string | undefined {
  const [, given] = /附件编号 (.+?)）/.exec(told) ?? []
  const [, sent] = FIRST_SENT.exec(turn.userText) ?? []
  const files = filesOf(turn)
  const isFit = field && asksForPhoto(field) ? 'isPhoto' : 'isResume'
  return given ?? (files.find((one) => one[isFit]) ?? files.find((one) => one.name === sent))?.id
}

/** The line below the field is the name of a file, which its user has chosen there. */
function isNamedBelow({ ref }: Control, text: string): boolean {
  const lines = text.split('\n')
  const at = lines.findIndex((line) => line.startsWith(`[${ref}] file`))
  return (
    at !== -1 &&
    /^- [^，。；：]*[\p{L}\p{N})）_-]\.(pdf|docx?|png|jpe?g)$/iu.test(lines[at + 1] ?? '')
  )
}

/** Some fields forget their file once the site has it, and name it in their own text, or the page does. */
export function holdsFile(field: Control, turn: TurnView, text: string): boolean {
  const id = fileFor(turn, '', field)
  const isNamed = filesOf(turn).some((file) => file.id === id && text.includes(file.name))
  const isInCaption = /\.(pdf|docx?|png|jpe?g)\b/i.test(field.name)
  return field.value !== '' || isInCaption || isNamed || isNamedBelow(field, text)
}

/** The user wants another file in this field than the one that it holds. */
export function isToBeReplaced({ role, name, value }: Control, { userText }: TurnView): boolean {
  const isMeant = () => (userText.match(KINDS) ?? []).some((kind) => name.includes(kind))
  return role === 'file' && value !== '' && OTHERWISE.test(userText) && isMeant()
}

const namedIn = (turn: TurnView) => filesOf(turn).find(({ name }) => turn.userText.includes(name))

const UPLOADED = new RegExp(stepHead('upload', '.+') + stepTexts.done)

/** What the user has said along with a file that has gone up since. */
export const isUploaded = ({ steps }: TurnView, text: string): boolean =>
  /照|简历|材料|附件|附上|文件|传|刚才/.test(text) &&
  steps.some(({ result }) => UPLOADED.test(result))

/** The user names a file that nobody has. */
export const isFileUnknown = (turn: TurnView): boolean =>
  FILE_NAME.test(turn.userText) && !namedIn(turn)

/** The file that the user names or has sent along; without any, the résumé that is now the chosen one. */
export function replacementFor({ value }: Control, turn: TurnView): string | undefined {
  if (isFileUnknown(turn)) return undefined
  const chosen = filesOf(turn).find(({ name, isResume }) => isResume && !value.includes(name))
  return (namedIn(turn) ?? chosen)?.id
}
