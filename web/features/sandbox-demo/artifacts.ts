import { CircleCheck, CloudUpload, FileText, HandHelping, WalletCards } from '@lucide/vue'
import type { Component } from 'vue'
import {
  demoAnswers as answers,
  demoCandidate as candidate,
  demoJob as job,
  demoResumeFile,
} from '@/web/features/demo-site'
import type { Tone } from '@/web/ui/marks'
import type { ArtifactKey } from './demo-script'

export interface DemoArtifact {
  badge: string
  id: string
  sourceLabel: string
  icon: Component
  /** As the conversation offers it. */
  card: { eyebrow: string; title: string; description: string }
  snapshot: Snapshot
  focus: FocusTexts
}

export interface SnapshotField {
  label: string
  type: 'text' | 'select' | 'date' | 'textarea'
  value: string
}

export type Snapshot = { title: string; chip: string; subtitle: string; lead: string } & (
  | { kind: 'PDF'; lines: string[] }
  | { kind: 'FORM'; fields: SnapshotField[] }
  | { kind: 'DOC' | 'DOCX'; sections: { title: string; lines: string[] }[] }
)

/** What the view says that shows the artifact alone. */
export interface FocusTexts {
  title: string
  description: string
  state: string
  tone: Tone
  hero: string
  heroLine: string
  section: string
  sectionLine: string
  facts: [label: string, value: string][]
  /** Employer, job, number and city, as this artifact calls them. */
  jobLabels: [string, string, string, string]
  /** The agent's notes while the view is open, and afterwards. */
  opened: string
  closed: string
}

const studies = [candidate.university, candidate.major, candidate.degree].join(' · ')
const internships = `已写入 ${candidate.internships.length} 段`
const ids = {
  resume: 'RESUME-CN-2026-V3',
  form: 'FORM-MAP-20260407-02',
  'missing-fields': 'SUPPLEMENT-20260407-02',
  review: 'EXB-APPLY-20260407-031',
  receipt: 'EXB-2026-MT-000812',
}
const sentAt = '2026-04-07 21:42'
const node = '简历筛选中'

export const demoArtifacts: Record<ArtifactKey, DemoArtifact> = {
  resume: {
    badge: '简历文件',
    id: ids.resume,
    sourceLabel: '简历对象',
    icon: CloudUpload,
    card: {
      eyebrow: '真实产出物',
      title: '已匹配到最合适的简历版本',
      description: '这一步的真实产物是可查看的简历文件对象，可切进全屏 Focus 查看。',
    },
    snapshot: {
      kind: 'PDF',
      title: demoResumeFile,
      chip: '附件快照',
      subtitle: '简历对象首屏',
      lead: `${candidate.name}｜${candidate.university} ${candidate.major}｜2026 届本科`,
      lines: [
        `教育经历：${studies}`,
        `实习经历：${candidate.internships[0].company}后端开发 / ${candidate.internships[1].company}算法实习`,
        '项目经历：校园二手交易平台 / 分布式日志分析系统',
      ],
    },
    focus: {
      title: '投递简历文件',
      description: '这是本次投递真正使用的简历对象，流程中随时可以切换到这里查看文件。',
      state: 'Matched Resume',
      tone: 'accent',
      hero: '简历文件已就绪',
      heroLine: '岚舟 AI 已从资料库中选择最匹配的简历版本，准备上传到企业系统',
      section: '本次投递使用的简历文件',
      sectionLine: '以下文件信息会在整个自动投递过程中持续复用。',
      facts: [
        ['简历编号', ids.resume],
        ['文件名称', demoResumeFile],
        ['文件大小', '1.2 MB'],
        ['匹配度', '98%'],
      ],
      jobLabels: ['目标单位', '目标岗位', '简历编号', '投递城市'],
      opened: '已打开简历文件快照，正在全屏查看本次投递使用的简历。',
      closed: '已关闭简历文件 Focus 页，返回对话区继续执行网申流程。',
    },
  },
  form: {
    badge: '表单结果',
    id: ids.form,
    sourceLabel: '表单对象',
    icon: WalletCards,
    card: {
      eyebrow: '真实产出物',
      title: '已生成表单填写结果',
      description: '岚舟 AI 已把简历中的有效字段映射到当前页面，可随时回看这个表单对象。',
    },
    snapshot: {
      kind: 'FORM',
      title: `${job.company}网申表单（已写入字段）`,
      chip: '表单首屏',
      subtitle: '企业表单结果快照',
      lead: '基础信息 / 教育经历 / 实习经历已同步',
      fields: [
        { label: '姓名', type: 'text', value: candidate.name },
        { label: '手机号', type: 'text', value: candidate.phone },
        { label: '学校', type: 'select', value: candidate.university },
        { label: '专业', type: 'textarea', value: candidate.major },
      ],
    },
    focus: {
      title: '企业表单填写结果',
      description:
        '这里展示岚舟 AI 已写入企业表单的字段对象，用户可以聚焦检查哪些内容已经完成映射。',
      state: 'Form Synced',
      tone: 'accent',
      hero: '表单字段已映射',
      heroLine: '简历资料已同步进企业网申表单，可随时切回对话继续推进',
      section: '企业网申表单对象',
      sectionLine: '请核对岚舟 AI 已经写入的关键字段与候选人信息。',
      facts: [
        ['表单对象', ids.form],
        ['姓名', candidate.name],
        ['学校 / 专业', `${candidate.university} / ${candidate.major}`],
        ['实习写入', internships],
      ],
      jobLabels: ['企业站点', '申请岗位', '表单对象', '期望城市'],
      opened: '已打开表单结果快照，正在全屏查看已写入字段对象。',
      closed: '已关闭表单结果 Focus 页，返回对话区继续观察流程推进。',
    },
  },
  'missing-fields': {
    badge: '补充字段单',
    id: ids['missing-fields'],
    sourceLabel: '补充字段对象',
    icon: HandHelping,
    card: {
      eyebrow: '待你补充',
      title: '发现 2 个待确认的补充字段',
      description: '这一步会生成一张补充字段对象卡，后续你也可以回到这里再次定位查看。',
    },
    snapshot: {
      kind: 'FORM',
      title: '补充字段确认单',
      chip: '待确认字段',
      subtitle: '建议值与待确认字段会在 Focus 页中展开',
      lead: '以下字段无法从简历可靠推断，需要用户确认',
      fields: [
        { label: '期望薪资', type: 'select', value: answers.salary },
        { label: '可到岗时间', type: 'date', value: answers.start },
      ],
    },
    focus: {
      title: '待补充字段单',
      description: '这里不是报错页，而是一张待补充字段对象。用户可以看到建议值并决定是否确认回填。',
      state: 'Need Input',
      tone: 'warning',
      hero: '仍需人工确认 2 个字段',
      heroLine: '岚舟 AI 已给出建议值，等待用户确认后继续自动执行',
      section: '待补充字段对象',
      sectionLine: '请核对岚舟 AI 给出的建议值，再决定是否回填到企业系统。',
      facts: [
        ['补充字段单', ids['missing-fields']],
        ['期望薪资', answers.salary],
        ['可到岗时间', answers.start],
        ['后续动作', '确认后自动回到提交流'],
      ],
      jobLabels: ['企业站点', '待提交岗位', '字段单号', '期望城市'],
      opened: '已打开补充字段单，正在全屏查看建议值与确认信息。',
      closed: '已关闭补充字段单 Focus 页，返回对话区继续等待用户确认。',
    },
  },
  review: {
    badge: '申请单',
    id: ids.review,
    sourceLabel: '最终确认对象',
    icon: FileText,
    card: {
      eyebrow: '真实产出物',
      title: '提交前确认卡',
      description: '这里模拟正式提交前的最终核对结果，会作为历史对象保留在对话中。',
    },
    snapshot: {
      kind: 'DOC',
      title: '企业网申确认单',
      chip: '确认单',
      subtitle: '点击后进入全屏确认对象页',
      lead: `${job.company}｜${job.title}`,
      sections: [
        {
          title: '1. 核验摘要',
          lines: [
            '候选人基础信息、教育经历、实习经历均已通过校验。',
            '系统已生成申请单号，等待用户确认最终提交动作。',
          ],
        },
        {
          title: '2. 提交前提醒',
          lines: [
            '提交后申请信息将正式写入企业招聘系统。',
            '如需回看详细字段，请点击进入全屏 Focus 页。',
          ],
        },
      ],
    },
    focus: {
      title: '提交前确认包',
      description:
        '这是更接近真实企业网申系统的提交确认单，强调申请信息、候选人资料和提交动作前的核验。',
      state: 'Ready to Submit',
      tone: 'accent',
      hero: '提交前确认结果',
      heroLine: '企业申请系统已完成字段校验，等待最终确认提交',
      section: '企业网申确认单',
      sectionLine: '请在提交前核对以下申请信息、候选人资料与岗位意向。',
      facts: [
        ['申请单号', ids.review],
        ['目标公司', job.company],
        ['申请岗位', job.title],
        ['提交前状态', '等待确认提交'],
      ],
      jobLabels: ['招聘单位', '申请岗位', '申请单号', '期望城市'],
      opened: '已打开提交前确认单，正在全屏聚焦最终确认结果。',
      closed: '已关闭提交前确认单 Focus 页，返回对话区继续推进流程。',
    },
  },
  receipt: {
    badge: '投递回执',
    id: ids.receipt,
    sourceLabel: '投递结果对象',
    icon: CircleCheck,
    card: {
      eyebrow: '真实产出物',
      title: '已生成投递完成回执',
      description: '最终产物会保留为可回看的投递结果对象，而不是一句“流程结束”。',
    },
    snapshot: {
      kind: 'DOCX',
      title: `${job.company}网申投递回执`,
      chip: '回执',
      subtitle: '点击后查看完整回执对象页',
      lead: '投递状态：企业已接收申请',
      sections: [
        { title: '1. 回执信息', lines: [`投递编号：${ids.receipt}`, `提交时间：${sentAt}`] },
        {
          title: '2. 当前处理节点',
          lines: [`当前节点：${node}`, '后续状态变更会同步回写到用户控制台。'],
        },
      ],
    },
    focus: {
      title: '投递完成回执',
      description:
        '这是更接近真实企业网申系统的投递回执页，强调提交编号、岗位信息、处理状态和回看凭据。',
      state: 'Submitted',
      tone: 'success',
      hero: '投递已成功提交',
      heroLine: '企业招聘系统已生成正式回执与投递编号',
      section: '企业网申投递回执',
      sectionLine: '以下信息会被保存为本次投递的正式记录。',
      facts: [
        ['投递编号', ids.receipt],
        ['回执状态', '企业已接收申请'],
        ['提交时间', sentAt],
        ['处理节点', node],
      ],
      jobLabels: ['招聘单位', '申请岗位', '投递编号', '期望城市'],
      opened: '正在查看投递回执，已进入全屏 Focus 视图。',
      closed: '已关闭投递回执 Focus 页，返回对话继续浏览后续流程。',
    },
  },
}

/** Short name and number, as chips show them. */
export const artifactName = (key: ArtifactKey): string =>
  `${demoArtifacts[key].badge} · ${demoArtifacts[key].id}`
