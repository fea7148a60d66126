import { kind } from '@/platform/server/store/records'
import { FeedbackThread } from '@/web/model/accounts/feedback'
import { UserNotice } from '@/web/model/accounts/notice'

export const supportKinds = {
  feedback: kind(FeedbackThread, '反馈不存在或已删除'),
  unreadNotices: kind(UserNotice, '通知不存在或已读'),
}
