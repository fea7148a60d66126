import { useProfileStore } from '@/web/features/profiles'
import { useTasksStore } from '@/web/features/tasks'
import { emailRowProfileId, type EmailTodoRow } from './email-rows'

/** Has the list of applications show this e-mail, among those of its profile. False when that one can't be switched to. */
export async function showInList(row: EmailTodoRow): Promise<boolean> {
  if (!(await useProfileStore().switchProfile(emailRowProfileId(row)))) return false
  const list = useTasksStore()
  list.switchKind('email')
  list.switchTab('needs_action')
  return true
}
