import { z } from 'zod'
import { callCoach } from './business'
import { agentTool, asText, type AgentTools, outcomeOf, type ToolParts } from './tools'

const trace = '正在查询求职数据'

/** The job assistant's tools on the server, which checks their arguments itself. */
const coachTools: Record<string, string> = {
  get_career_overview: '概况：档案、求职意向、进度和近期日程。',
  read_profile: '读取一份档案。参数：profileId。',
  manage_profile:
    '新建、复制、重命名档案或设为默认。参数：operation（create、copy、rename、set_default），profileId，name。',
  edit_profile:
    '修改档案字段。参数：profileId，changes（以路径为键，如 {"basic_info.email":"…","work_experience.0.position":"…"}）；整条经历在末位下标写对象即新增、写 null 即删除，需 confirmed=true。用户自己没有说过的改动会先请用户确认。',
  update_job_preferences: '修改求职意向。参数：profileId，方向、城市、薪资、招聘类型。',
  remember_user_info: '记住档案之外的个人事实。参数：items，如 [{"到岗时间":"3 月"}]。',
  recommend_jobs: '与岗位大厅一致的推荐岗位。参数：profileId，page。',
  semantic_search_jobs: '按大致方向查找岗位。参数：query，page。',
  search_jobs: '按公司或关键词查找岗位。参数：query，city，page。',
  rerank_jobs: '按匹配程度重新排序。参数：jobIds，profileId。',
  score_jobs: '给岗位匹配打分。参数：jobIds，profileId。',
  read_job: '岗位详情。参数：jobId。',
  save_job: '把岗位加入求职进度，不会投递。参数：jobId。',
  add_tracked_position: '登记岗位库以外的岗位。参数：companyName，title，url。',
  update_progress: '更新求职进度。参数：positionId，status，subStatus，closedReason。',
  update_application_deadline: '修改投递截止时间。参数：positionId，deadlineAt。',
  list_materials: '材料库中的简历和附件。',
  read_material: '读取一份材料。参数：materialId，view，page，offset。',
  link_material: '把材料关联到档案。参数：materialId，profileId。',
  list_calendar: '求职日程。参数：from，to，includeCompleted，offset。',
  create_calendar_event: '新建日程。参数：title，startAt，endAt，positionId，location。',
  update_calendar_event: '修改日程。参数：eventId 和要改的字段。',
  complete_calendar_event: '完成或重新打开日程。参数：eventId，completed。',
  delete_calendar_event: '删除日程。参数：eventId。',
  read_interview_preparation: '读取面试准备。参数：eventId。',
  save_interview_preparation: '保存面试准备。参数：eventId，version，content。',
  read_career_timeline: '岗位经过。参数：positionId。',
  record_career_feedback: '记录用人单位的反馈。参数：positionId，feedback。',
  google_search: '搜索公开信息。参数：query。',
  xiaohongshu_note_search: '搜索小红书笔记。参数：keyword，page。',
  xiaohongshu_note_get: '小红书笔记详情。参数：note_id，xsec_token。',
  xiaohongshu_user_note_list: '作者的小红书笔记。参数：user_id，cursor。',
  xiaohongshu_note_comment_list: '小红书笔记的评论。参数：note_id，xsec_token，cursor。',
  weixin_account_search: '搜索公众号。参数：query，page。',
  weixin_account_article_list: '公众号的文章。参数：biz_id，page。',
  weixin_article_search: '搜索公众号文章。参数：query，start_time，end_time，page。',
}

const Application = z.object({
  jobId: z.int().optional().describe('岗位大厅的岗位'),
  positionId: z.int().optional().describe('求职进度中的岗位'),
  url: z
    .string()
    .optional()
    .describe('用户给出的官网链接，原样填写；有 jobId 或 positionId 时不填'),
  profileId: z.int().optional().describe('不传则用本轮档案'),
  again: z.boolean().optional().describe('用户已知道投过这个岗位，仍明确要求再投一次'),
})

export function coordinatorTools(parts: ToolParts): AgentTools {
  const { ask } = parts
  const coach = Object.entries(coachTools).map(([name, description]) => [
    name,
    agentTool({
      description,
      input: z.looseObject({}),
      trace,
      run: (args) => callCoach(parts, name, args),
    }),
  ])
  return {
    ...(Object.fromEntries(coach) as AgentTools),
    start_application: agentTool({
      description:
        '用户明确要求投递一个岗位时，启动独立的投递 Agent。启动不等于已投递。不是用户给出的网址会先请用户确认。',
      input: Application,
      trace: '正在启动投递任务',
      run: async (input) => outcomeOf(await ask({ ...input, action: 'start_application' })),
    }),
    start_applications: agentTool({
      description: '一次为 1–20 个岗位启动独立的投递 Agent。',
      input: z.object({ applications: z.array(Application) }),
      trace: '正在启动投递任务',
      run: async (input) => outcomeOf(await ask({ ...input, action: 'start_applications' })),
    }),
    application_status: agentTool({
      description: '投递任务的真实进展；不传 id 返回全部。',
      input: z.object({ id: z.string().optional() }),
      trace: '正在查看投递进展',
      run: async (input) => asText(await ask({ ...input, action: 'application_status' })),
    }),
  }
}
