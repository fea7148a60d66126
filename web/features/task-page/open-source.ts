const sources = [
  'human_action_dialog',
  'persistent_notice',
  'task_list',
  'wechat_notification',
  'wechat_reminder',
  'wechat_message',
  'next_login_task',
]

/** Where the task's page was opened from, as usage events name it. */
export const detailOpenSource = (source: unknown): string =>
  sources.find((known) => known === source) ?? 'unknown'
