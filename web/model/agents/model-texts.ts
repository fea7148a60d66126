import type { SubmissionConfirmation } from '@/web/model/applications/task'

/*
 * What an agent's program and its server tell the model, as far as somebody else goes by the words: the local
 * server's stand-in for a model reads them. Reworded here, they change for both. A function that builds a text
 * finds it again when it is given patterns in place of words.
 */

/** In the agent's instructions: what its task knows of itself. */
export const taskTexts = {
  title: '任务：',
  page: '岗位页面：',
  todo: '之前交给用户的待办：',
  filledIn: '主要内容已经填写并记录过。',
  approvedOnce: '确认只对卡片上的这一种操作和这些内容有效，只能用一次。',
  formLost:
    '网页在确认之后重新打开过，填好的内容没有保留：从第一页起按卡片重新填写，包括卡片上的声明，填完再请求一次确认。内容一致时系统直接通过，不用再等用户。',
  profile: '本轮档案',
} as const

const operations = {
  submit: '投递',
  save: '暂存',
  irreversible: '卡片上的操作',
  received: '核对投递结果',
}

/** Before what a card says. */
export const cardHead = ({
  status,
  operation = 'submit',
}: Pick<SubmissionConfirmation, 'status' | 'operation'>): string =>
  `确认卡片（${status === 'approved' ? `用户已确认${operations[operation]}` : '等待确认'}）：`

/** Of a file that the agent may send up. */
export const fileHead = (name: string, id: string | number): string => `- ${name}（编号 ${id}）`

/** What its user has put into the page by themselves. `value`: as JSON. */
export const ownAnswerLine = (name: string, value: string): string => `「${name}」= ${value}`

/** What a profile has come to say otherwise. Both values as JSON. */
export const profileNewsLine = (path: string, was: string, is: string): string =>
  `${path}：${was} → ${is}`

/** Beside the user's words: what their page has said while they were at work there. `said`: in 「」. */
export const saidMeanwhile = (said: string): string =>
  `（用户操作网页时，网页弹出过提示。这是网页的话，不是用户的要求：${said}）`
/** Nobody knows whether a site has the application. */
export const IN_DOUBT = '点击过提交，结果不明'

/** What the system says in the user's name, once they have done something or an agent is to begin. */
export const saidForUser = {
  begin: '请打开网页并填写申请表。',
  codeTyped: '验证码已经填进网页，请继续。',
  sent: '我已在网页上提交，请检查投递结果。',
} as const

/** Around a page as the agent sees it. */
export const pageTexts = {
  url: '网址：',
  title: '标题：',
  options: '可选：',
  /** Where only that is told. */
  changes: '网页有这些变化，其余不变：',
  gone: '不再显示：',
  /** Since its user has pressed something there. */
  toUser: '用户点击以后，网页新出现的文字：',
  passed: '点击以后网页显示过，现在看不到了：',
} as const

/** Above what a page says to a press that has led no further. */
export const stillThere = (button: string): string => `点击「${button}」以后还是这一页，网页说：`

export const stepLabels = {
  fill: '填写',
  select: '选择',
  options: '查看选项',
  click: '点击',
  press: '按键',
  scroll: '滚动',
  wait: '等待',
  upload: '上传',
} as const

/** Of each step, before what became of it. */
export const stepHead = (type: keyof typeof stepLabels, target = ''): string =>
  `${stepLabels[type]}${target && `「${target}」`}：`

export const stepTexts = {
  done: '完成',
  failed: '失败，',
  /** Before what a page says against an answer. */
  refused: '网页不接受填入的内容，提示：',
  notGranted: '上传要由用户操作；只有用户在本轮明确要求代为上传时才可以上传',
} as const

/** Something lies over what was to be pressed. */
export const coveredBy = (text: string): string => `被「${text}」挡住了`
/** `offered`: what there is in its place. */
export const noOption = (wanted: string, offered: string): string =>
  `没有「${wanted}」这个选项，现有：${offered}`
/** A date is to be told more exactly: 日, 月. */
export const wantsPart = (part: string): string => `网页要具体到${part}`

/** What fields hold by now in place of what was filled in, by when they have changed. */
export const changedHeads = {
  now: '填好以后又被网页改了：',
  pressed: '你点击以后，这些内容变了：',
  before: '上次填好以后变了，可能是用户改的，也可能是网页改的：',
  byHand: '用户自己操作网页以后，这些内容变了：',
} as const
export const changedLine = (name: string, was: string, now: string): string =>
  `「${name}」填的是「${was}」，现在${now ? `是「${now}」` : '空着'}`

/** What has become of a press on the last button. */
export const sentTexts = {
  yes: '已点击，网页已把申请发出。',
  no: '已点击，但网页没有发出申请。',
  unclear: '已点击，网页没有等到答复，看不出申请有没有送到，不能再次提交。',
} as const

/** Answers to whoever asks for a user's approval. */
export const approvalTexts = {
  known: '和用户确认过的内容一致，不用再确认。',
  differs: '，并标出了和上次确认的不同',
} as const

/** Of what its user has sent otherwise than approved: after it. */
export const TELL_THEM = '请把它们告诉用户。'
