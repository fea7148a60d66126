import { demoResumeFile, type SitePageName } from '@/web/features/demo-site'

export interface DemoEvent {
  /** Unique in the whole script: later steps ask by it what was shown. */
  id: string
  type: 'assistant' | 'system' | 'warning' | 'user' | 'success'
  content: string
  /** Milliseconds after the beginning of its step. */
  delay?: number
}

export type StepId =
  | 'OPENING'
  | 'LOGIN'
  | 'UPLOAD_RESUME'
  | 'FILLING'
  | 'INFO_MISSING'
  | 'REVIEW'
  | 'COMPLETED'

/** What the run produces. */
export type ArtifactKey = 'resume' | 'form' | 'missing-fields' | 'review' | 'receipt'

export interface DemoStep {
  id: StepId
  mockPage: SitePageName
  mockUrl: string
  events: readonly DemoEvent[]
  artifact?: ArtifactKey
  /** How many of the plan's items are done. */
  planStage: number
  /** The next step begins by itself, so long after the last event. */
  autoAdvanceAfter?: number
  /** Else the user goes on. */
  guide?: { label: string; description: string }
}

const HOST = 'campus.shili-bank.example'

export const demoSteps: readonly DemoStep[] = [
  {
    id: 'OPENING',
    mockPage: 'SiteHome',
    mockUrl: HOST,
    planStage: 1,
    autoAdvanceAfter: 1_500,
    events: [
      { id: 'op-1', type: 'assistant', delay: 200, content: '正在打开示例银行招聘官网...' },
      {
        id: 'op-2',
        type: 'system',
        delay: 1_200,
        content: '已定位到岗位：2026 春季校招 · 管理培训生',
      },
    ],
  },
  {
    id: 'LOGIN',
    mockPage: 'SiteLogin',
    mockUrl: `${HOST}/login`,
    planStage: 1,
    guide: { label: '模拟登录成功', description: '演示中我们跳过真实扫码，直接模拟已登录' },
    events: [
      { id: 'lg-1', type: 'assistant', delay: 200, content: '进入登录页面，需要扫码登录' },
      {
        id: 'lg-2',
        type: 'warning',
        delay: 800,
        content: '需要你接管浏览器完成登录。在真实场景中，你只需扫码确认，岚舟 AI 会在旁边等待。',
      },
    ],
  },
  {
    id: 'UPLOAD_RESUME',
    mockPage: 'SiteUpload',
    mockUrl: `${HOST}/apply/step-1`,
    artifact: 'resume',
    planStage: 2,
    guide: { label: '确认上传', description: '岚舟 AI 已选好简历，点击确认让它上传' },
    events: [
      { id: 'up-1', type: 'assistant', delay: 200, content: '登录成功，开始进入投递流程' },
      {
        id: 'up-2',
        type: 'assistant',
        delay: 800,
        content: '检测到当前页面需要上传简历，正在从你的资料库匹配最合适的版本...',
      },
      { id: 'up-3', type: 'system', delay: 1_800, content: `已匹配：${demoResumeFile}` },
    ],
  },
  {
    id: 'FILLING',
    mockPage: 'SiteForm',
    mockUrl: `${HOST}/apply/step-2`,
    artifact: 'form',
    planStage: 3,
    autoAdvanceAfter: 500,
    events: [
      {
        id: 'fl-1',
        type: 'assistant',
        delay: 200,
        content: '简历上传完成，正在解析并填写基本信息...',
      },
      { id: 'fl-2', type: 'system', delay: 2_000, content: '姓名、性别、手机号、邮箱 已填写' },
      { id: 'fl-3', type: 'assistant', delay: 3_500, content: '正在填写教育经历...' },
      {
        id: 'fl-4',
        type: 'system',
        delay: 5_200,
        content: '示例大学 · 计算机科学与技术 · 本科 已填写',
      },
      { id: 'fl-5', type: 'assistant', delay: 6_500, content: '正在填写实习经历...' },
      { id: 'fl-6', type: 'system', delay: 8_000, content: '2 段实习经历 已填写' },
    ],
  },
  {
    id: 'INFO_MISSING',
    mockPage: 'SiteInfoMissing',
    mockUrl: `${HOST}/apply/step-3`,
    artifact: 'missing-fields',
    planStage: 3,
    guide: { label: '提交补充信息', description: '演示中已为你预填，点击提交即可' },
    events: [
      { id: 'im-1', type: 'warning', delay: 200, content: '遇到 2 个简历中没有的字段，需要你补充' },
      {
        id: 'im-2',
        type: 'assistant',
        delay: 1_200,
        content: '期望薪资、可到岗时间 — 这些通常只有你自己知道，岚舟 AI 会暂停等你填',
      },
    ],
  },
  {
    id: 'REVIEW',
    mockPage: 'SiteReview',
    mockUrl: `${HOST}/apply/confirm`,
    artifact: 'review',
    planStage: 4,
    guide: { label: '确认提交', description: '这是最后一步，提交后无法撤回' },
    events: [
      { id: 'rv-1', type: 'assistant', delay: 200, content: '所有页面填写完毕！' },
      {
        id: 'rv-2',
        type: 'assistant',
        delay: 900,
        content: '请在右侧确认所有信息。提交后 AI 将为你点击最终的提交按钮。',
      },
    ],
  },
  {
    id: 'COMPLETED',
    mockPage: 'SiteSuccess',
    mockUrl: `${HOST}/apply/success`,
    artifact: 'receipt',
    planStage: 4,
    guide: { label: '开始真实投递', description: '返回首页，开始使用真实的 AI 自动网申' },
    events: [
      { id: 'cp-1', type: 'success', delay: 300, content: '🎉 网申已成功提交！' },
      {
        id: 'cp-2',
        type: 'assistant',
        delay: 1_100,
        content: 'AI 帮你节省了约 40 分钟的手动填表时间',
      },
    ],
  },
]

const stepIds = demoSteps.map(({ id }) => id)

/** Whether the run has come to that step, or further. */
export const hasReached = (step: DemoStep, wanted: StepId): boolean =>
  stepIds.indexOf(step.id) >= stepIds.indexOf(wanted)
