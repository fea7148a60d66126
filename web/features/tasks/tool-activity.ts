const actActions: Record<string, string> = {
  navigate: '打开申请页面',
  click: '点击页面元素',
  fill: '填写表单',
  type: '输入内容',
  select: '选择表单选项',
  check: '勾选选项',
  press: '使用快捷键',
  hover: '查看页面元素',
  scroll: '浏览页面',
  upload: '上传附件',
  wait: '等待页面加载',
}

const tools: Record<string, string> = {
  ask_user_question: '请你补充信息',
  workspace: '查看档案、岗位与进度',
  read_attachment: '读取附件内容',
  observe: '检查页面内容',
  screenshot: '查看页面截图',
  tabs: '管理浏览器标签页',
  run: '执行页面操作',
  report_application_service_completed: '记录主要填写完成',
  report_submission_success: '确认投递结果',
  request_submission_confirmation: '请你确认投递',
  request_operation_confirmation: '请你确认本次操作',
  read_site_guide: '查看网站投递指南',
  edit_site_guide_lines: '更新网站投递指南',
  update_profile: '更新个人档案',
  get_career_overview: '读取求职档案与进度',
  read_profile: '查看档案详情',
  manage_profile: '管理求职档案',
  edit_profile: '更新指定档案',
  list_materials: '查看简历与附件',
  read_material: '读取简历内容',
  start_application: '启动网申任务',
  link_material: '调整材料关联',
  search_jobs: '搜索符合条件的岗位',
  read_job: '核对岗位要求',
  save_job: '将岗位加入求职进度',
  update_progress: '更新求职进度',
  remember_user_info: '保存补充信息',
  update_job_preferences: '更新求职意向',
  recommend_jobs: '查找推荐岗位',
  semantic_search_jobs: '搜索符合条件的岗位',
  score_jobs: '核对岗位匹配度',
  rerank_jobs: '核对岗位匹配度',
  add_tracked_position: '将岗位加入求职进度',
  update_application_deadline: '更新投递截止时间',
  start_applications: '启动网申任务',
  application_status: '查看投递进展',
  list_calendar: '查看求职日程',
  create_calendar_event: '新建求职日程',
  update_calendar_event: '修改求职日程',
  complete_calendar_event: '更新求职日程',
  delete_calendar_event: '删除求职日程',
  read_interview_preparation: '查看面试准备',
  save_interview_preparation: '保存面试准备',
  read_career_timeline: '查看岗位经过',
  record_career_feedback: '记录用人单位的反馈',
  report_site_feedback: '记录网站问题',
  skill: '查看操作手册',
  submit_skill_draft: '记录可复用做法',
}

const find = (table: Record<string, string>, name: string) =>
  Object.hasOwn(table, name) ? table[name] : undefined

const actActionLabel = (action: unknown): string => {
  const type = typeof action === 'object' && action !== null && 'type' in action && action.type
  return find(actActions, String(type)) ?? '操作页面'
}

export const toolLabel = (name: string): string => find(tools, name) ?? '执行任务操作'

interface ToolStep {
  name: string
  callContent: { arguments?: Record<string, unknown> | undefined } | null
}

/** What the agent does in this step, in the user's words. */
export function toolActivityLabel({ name, callContent }: ToolStep): string {
  if (name !== 'act') return toolLabel(name)
  const actions = callContent?.arguments?.['actions']
  const labels = new Set(Array.isArray(actions) ? actions.map(actActionLabel) : [])
  return [...labels].slice(0, 2).join('、') || '操作页面'
}

const attentionTools = new Set([
  'ask_user_question',
  'request_submission_confirmation',
  'request_operation_confirmation',
  'request_user_action',
])

/** The step asks the user for something. */
export const isUserAttentionTool = (name: string): boolean => attentionTools.has(name)
