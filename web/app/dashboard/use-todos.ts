import { computed, onScopeDispose, shallowRef, watch } from 'vue'
import { findWorkbenchBridge } from '@/web/core/desktop-client'
import { useUserStore } from '@/web/core/session/user-store'
import type { EmailTodoRow } from '@/web/features/email-applications'
import { useTasksStore } from '@/web/features/tasks'

/** Filled by `followEmailTodos`, which loads after the page: the first load goes without its store. */
export const waitingEmails = shallowRef<EmailTodoRow[]>([])

/** The tasks and the applications by e-mail that wait for the signed-in user, of all profiles. */
export function useTodos() {
  const user = useUserStore()
  const store = useTasksStore()
  const tasks = computed(() => (user.isLoggedIn ? store.todoTasks : []))
  const emails = waitingEmails
  const count = computed(() => tasks.value.length + emails.value.length)
  /** For usage events. */
  const payload = computed(() => ({
    source: 'sidebar',
    count: count.value,
    emails: emails.value.length,
    tasks: tasks.value.map(({ id, attention }) => ({
      taskId: id,
      attentionId: attention?.id ?? null,
    })),
  }))
  return { tasks, emails, count, payload }
}

/** The desktop client refuses more, and would go on showing its last number. */
const MOST = 999

/** Tells the desktop client the number for its badge, as long as the caller lives. */
export function reportTodoCount(count: () => number): void {
  const client = findWorkbenchBridge()
  if (!client?.setTodoCount) return
  const report = (value: number | null) => {
    client.setTodoCount?.(value).catch(() => {})
  }
  watch(count, (value) => report(Math.min(value, MOST)), { immediate: true })
  onScopeDispose(() => report(null))
}
