import { call } from '@/platform/server/model/chat-request'
import { entryListsOn, isOfTexts } from '@/platform/server/model/page/entry-lists'
import {
  asksForPhoto,
  fileFor,
  holdsFile,
  isPhotoGiven,
  isToBeReplaced,
  replacementFor,
  SENT_PICTURE,
  SENT_TEXT,
  wantsPhoto,
} from '@/platform/server/model/page/form-files'
import { type Control, isField, readForm } from '@/platform/server/model/page/form-page'
import { stepTexts } from '@/web/model/agents/model-texts'
import { SENT_ALONG } from '@/web/model/agents/said-before'
import { type Work, isEmpty, isFilledBefore, putFile, timesTried } from './work'

const BUSY = /正在(解析|识别|读取|上传)|(解析|识别|上传)中/

const MOST_WAITS = 6

/** Some sites read the résumé and fill in what they find: nobody is asked for that. */
export function uploadKnown(work: Work) {
  const { inCloud, turn, page, whole, entry } = work
  const waits = turn.steps.filter(({ input }) => JSON.stringify(input).includes('"type":"wait"'))
  if (BUSY.test(page.text) && waits.length < MOST_WAITS) {
    return call('act', { actions: [{ type: 'wait', ms: 2000 }] })
  }
  // Its lists would be written anew once they are right.
  const isRead = !entry && entryListsOn(whole).some(isOfTexts)
  return (inCloud ? fileFor(turn, '') !== undefined : isRead) && upload(work)
}

/** A photo that a page shows as a picture alone went in with all the rest, as long as that stands there. */
export function isPhotoKept({ turn, approved, page }: Work, field: Control): boolean {
  if (!isFilledBefore(turn) || approved?.isLost || wantsPhoto(page.text)) return false
  const first = turn.steps
    .map(({ result }) => readForm(result))
    .find((one) => one?.controls.some(({ name, role }) => role === 'file' && name === field.name))
  const due = (first?.controls ?? []).filter((one) => isField(one) && one.required)
  const isWhole = due.filter((one) => !isEmpty(one)).length * 2 > due.length
  return asksForPhoto(field) && isWhole && !/照|\.(jpe?g|png)/i.test(turn.userText)
}

/** What has gone up before may do so again: a page that was opened anew has lost it. */
function isAskedFor(field: Control, { turn, approved }: Work): boolean {
  const [word, sent] = asksForPhoto(field) ? ['证件照', SENT_PICTURE] : ['简历', SENT_TEXT]
  const isNow = /上传|传上/.test(turn.userText) || turn.userText.includes(SENT_ALONG)
  const isBefore = (text: string) => text.includes(`上传${word}`) || sent.test(text)
  return isNow || approved?.isLost === true || turn.said.some(isBefore)
}

export function upload(work: Work) {
  const { turn, page, told, inCloud } = work
  const isWanted = (control: Control) =>
    control.required || /简历|resume/i.test(control.name) || told(control) !== ''
  const isNew = (control: Control) =>
    isToBeReplaced(control, turn) && !timesTried(turn.steps, control)
  const outdated = page.controls.find(isNew)
  const replacement = outdated && replacementFor(outdated, turn)
  if (replacement) return putFile(outdated, replacement)
  // Their word from an earlier turn is over, as when the site has lost the form since.
  const isRefused = turn.steps.some(({ result }) => result.includes(stepTexts.notGranted))
  // A page that was opened anew has lost what went up before.
  const since = turn.steps.slice(turn.steps.findLastIndex(({ name }) => name === 'tabs') + 1)
  const field = page.controls.find(
    (control) =>
      control.role === 'file' &&
      !holdsFile(control, turn, page.text) &&
      !(asksForPhoto(control) && isPhotoGiven(turn, page.text)) &&
      !isPhotoKept(work, control) &&
      isWanted(control) &&
      (isRefused || timesTried(since, control) === 0),
  )
  if (!field) return undefined
  const file = fileFor(turn, told(field), field)
  if (file && !isRefused && (inCloud || isAskedFor(field, work))) return putFile(field, file)
  const action = asksForPhoto(field) ? '上传证件照' : '上传简历'
  return call('request_user_action', { kind: 'upload', action, ref: field.ref })
}
