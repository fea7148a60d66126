import { computed, onScopeDispose, watch } from 'vue'
import { findWorkbenchBridge } from '@/web/core/desktop-client'
import { useUserStore } from '@/web/core/session/user-store'
import { useTasksStore } from '@/web/features/tasks'

/** The tasks that wait for the signed-in user. */
export function useTodos() {
  const user = useUserStore()
  const store = useTasksStore()
  const tasks = computed(() => (user.isLoggedIn ? store.todoTasks : []))
  const count = computed(() => tasks.value.length)
  /** For usage events. */
  const payload = computed(() => ({
    source: 'sidebar',
    count: count.value,
    emails: 0,
    tasks: tasks.value.map(({ id, attention }) => ({
      taskId: id,
      attentionId: attention?.id ?? null,
    })),
  }))
  return { tasks, count, payload }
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
