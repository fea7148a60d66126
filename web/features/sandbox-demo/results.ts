import {
  CircleCheck,
  CircleDot,
  Clock,
  CloudUpload,
  FileText,
  ScanLine,
  WalletCards,
} from '@lucide/vue'
import type { Component } from 'vue'
import {
  demoAnswers as answers,
  demoCandidate as candidate,
  demoJob as job,
  demoResumeFile,
} from '@/web/features/demo-site'
import { demoArtifacts } from './artifacts'
import {
  type ArtifactKey,
  type DemoEvent,
  type DemoStep,
  hasReached,
  type StepId,
} from './demo-script'

export type PreviewKey = ArtifactKey | 'timeline'

/** What the agent is producing now. */
export interface StagePreview {
  icon: Component
  eyebrow: string
  title: string
  description: string
  items: string[]
  state: 'loading' | 'blocked' | 'file' | 'mapped' | 'todo' | 'review' | 'done'
}

const numberOf = (key: ArtifactKey) => `对象编号：${demoArtifacts[key].id}`
const internships = candidate.internships.length
const searching = ['候选简历池检索中', '正在比对岗位 JD 与项目经历']

/** `shown`: how many of the step's events are there. */
const stages: Record<StepId, (shown: number, total: number) => StagePreview> = {
  OPENING: () => ({
    icon: ScanLine,
    eyebrow: 'Preview',
    title: '正在建立投递预览',
    description: '岚舟 AI 正在打开招聘站点并解析岗位上下文，预览结果稍后生成。',
    items: ['解析岗位页面', '定位投递入口', '建立浏览器上下文'],
    state: 'loading',
  }),
  LOGIN: () => ({
    icon: Clock,
    eyebrow: 'Preview unavailable',
    title: '登录完成前暂不可生成结果预览',
    description: '完成登录后，右侧会开始出现可用的表单预填和资料匹配结果。',
    items: ['等待登录完成', '保持当前页面上下文', '准备恢复自动执行'],
    state: 'blocked',
  }),
  UPLOAD_RESUME: (shown) => ({
    icon: CloudUpload,
    eyebrow: 'Matched file',
    state: 'file',
    ...(shown >= 3
      ? {
          title: '已匹配简历预览',
          description: '这是网申流程里的第一个真实产出物：岚舟 AI 从资料库挑出最合适的简历。',
          items: [demoResumeFile, numberOf('resume'), '匹配度：98%'],
        }
      : {
          title: '正在匹配简历文件',
          description: '岚舟 AI 正在资料库中比对候选简历版本，预览区会实时更新匹配结果。',
          items: [...searching, '匹配完成后生成文件对象'],
        }),
  }),
  FILLING: (shown, total) => ({
    icon: WalletCards,
    eyebrow: 'Autofill result',
    title: '表单映射结果',
    description:
      shown < total
        ? '岚舟 AI 正在逐段把简历内容映射到目标表单，预览区会跟随当前进度实时更新。'
        : '岚舟 AI 已将简历内容映射到目标表单，右侧继续同步预填结果。',
    items: [
      numberOf('form'),
      shown >= 2 ? `${candidate.name} · ${candidate.phone}` : '基础信息：填写中',
      shown >= 4 ? `${candidate.university} · ${candidate.major}` : '教育经历：等待映射',
      shown >= 6 ? `实习经历 ${internships} 段` : '实习经历：等待写入',
    ],
    state: 'mapped',
  }),
  INFO_MISSING: (shown) => ({
    icon: CircleDot,
    eyebrow: 'Need your input',
    title: '待补充字段',
    description:
      shown >= 2
        ? '这不是错误，而是当前表单确实需要用户亲自补充的字段。'
        : '岚舟 AI 已识别出缺失字段，正在生成可供用户确认的补充建议。',
    items: [
      numberOf('missing-fields'),
      `期望薪资：${shown >= 2 ? answers.salary : '生成建议中'}`,
      `可到岗时间：${shown >= 2 ? answers.start : '生成建议中'}`,
    ],
    state: 'todo',
  }),
  REVIEW: () => ({
    icon: FileText,
    eyebrow: 'Submission package',
    title: '提交前确认预览',
    description: '提交前的最终结果预览已经准备好，你确认后岚舟 AI 会完成最后一步。',
    items: [
      numberOf('review'),
      `${job.company} · ${job.title}`,
      '基础信息、教育经历、实习经历已核对',
      '等待确认提交',
    ],
    state: 'review',
  }),
  COMPLETED: () => ({
    icon: CircleCheck,
    eyebrow: 'Result ready',
    title: '投递回执',
    description: '最终产出物是可回看的提交结果，而不是一句“结束了”。',
    items: [numberOf('receipt'), '投递状态：提交成功', `岗位：${job.title}`, '预计节省约 40 分钟'],
    state: 'done',
  }),
}

export function stagePreviewOf(step: DemoStep, events: readonly DemoEvent[]): StagePreview {
  const shown = events.filter((event) => step.events.includes(event)).length
  return stages[step.id](shown, step.events.length)
}

export interface PreviewCard {
  key: PreviewKey
  label: string
  title: string
  description: string
  items: string[]
  status: '已完成' | '进行中' | '待确认'
}

interface CardSituation {
  step: DemoStep
  events: readonly DemoEvent[]
  waitingForUser: boolean
}

/** Everything that the run has produced, the newest last. */
export function previewCardsOf({ step, events, waitingForUser }: CardSituation): PreviewCard[] {
  const isShown = (id: string) => events.some((event) => event.id === id)
  const workOn = (during: StepId, last: string) =>
    isShown(last) || step.id !== during ? '已完成' : '进行中'

  const cards: (PreviewCard & { from: StepId })[] = [
    {
      key: 'timeline',
      from: 'OPENING',
      label: '执行轨迹',
      title: '当前浏览器执行节点',
      description:
        step.id === 'LOGIN'
          ? '浏览器停留在登录页，等待用户完成鉴权后继续恢复自动化。'
          : `已进入 ${step.mockUrl}，当前步骤 ${step.id} 正在推进。`,
      items: [
        `页面地址：${step.mockUrl}`,
        `当前步骤：${step.id}`,
        waitingForUser ? '状态：等待人工动作' : '状态：岚舟 AI 自动执行中',
      ],
      status: waitingForUser ? '待确认' : '进行中',
    },
    {
      key: 'resume',
      from: 'UPLOAD_RESUME',
      label: '简历文件',
      ...(isShown('up-3')
        ? {
            title: '候选简历匹配结果',
            description: '已经从候选人资料库中选出本次投递最合适的简历版本。',
            items: [demoResumeFile, numberOf('resume'), '命中关键词：前端、Vue、低代码'],
          }
        : {
            title: '正在匹配候选简历',
            description: '岚舟 AI 正在比对资料库中的简历版本，并准备生成文件对象。',
            items: [...searching, '文件对象待生成'],
          }),
      status: workOn('UPLOAD_RESUME', 'up-3'),
    },
    {
      key: 'form',
      from: 'FILLING',
      label: '表单映射',
      title: isShown('fl-6') ? '已写入的字段结果' : '表单字段正在写入',
      description: isShown('fl-6')
        ? '岚舟 AI 已将简历字段映射到企业网申表单，并写入关键字段。'
        : '字段正在被逐项写入企业表单，状态会随着事件流实时更新。',
      items: [
        numberOf('form'),
        isShown('fl-2')
          ? `姓名 / 手机：${candidate.name} / ${candidate.phone}`
          : '基础信息：填写中',
        isShown('fl-4')
          ? `学校 / 专业：${candidate.university} / ${candidate.major}`
          : '教育经历：等待映射',
        isShown('fl-6') ? `实习经历：已写入 ${internships} 段` : '实习经历：等待写入',
      ],
      status: workOn('FILLING', 'fl-6'),
    },
    {
      key: 'missing-fields',
      from: 'INFO_MISSING',
      label: '待人工补充',
      title: isShown('im-2') ? '仍缺失的必填字段' : '正在生成补充字段单',
      description: isShown('im-2')
        ? '这些字段无法从简历可靠推断，需要用户在流程中接手补完。'
        : '岚舟 AI 刚识别出缺失字段，正在生成可供确认的补充建议。',
      items: [
        numberOf('missing-fields'),
        `期望薪资：${isShown('im-2') ? answers.salary : '建议生成中'}`,
        `可到岗时间：${isShown('im-2') ? answers.start : '建议生成中'}`,
      ],
      status: step.id === 'INFO_MISSING' ? '待确认' : '已完成',
    },
    {
      key: 'review',
      from: 'REVIEW',
      label: '提交确认',
      title: '提交前收口包',
      description: '用于最终确认的投递摘要，帮助用户在提交前快速复核关键内容。',
      items: [
        numberOf('review'),
        `${job.company} / ${job.title}`,
        '基础信息、教育经历、实习经历已通过校验',
        '当前动作为：等待确认提交',
      ],
      status: step.id === 'REVIEW' ? '待确认' : '已完成',
    },
    {
      key: 'receipt',
      from: 'COMPLETED',
      label: '投递回执',
      title: '提交完成记录',
      description: '提交成功后沉淀的可回看结果，适合作为未来真实控制台中的完成态凭据。',
      items: [
        `投递编号：${demoArtifacts.receipt.id}`,
        '提交状态：成功',
        '预估节省填写时间：40 分钟',
      ],
      status: isShown('cp-2') ? '已完成' : '进行中',
    },
  ]
  return cards.filter(({ from }) => hasReached(step, from))
}
