import { defineStore } from 'pinia'
import { ref, shallowRef } from 'vue'

/** The drawer with questions on one subject, which any page may open. */
export const useQuestionDrawer = defineStore('question-drawer', () => {
  const isOpen = ref(false)
  const keyword = ref('')
  /** The write-ups that are searched; none: all of them. */
  const articleIds = shallowRef<readonly number[]>([])
  const title = ref('相关题目')

  function openDrawer(word: string, ids: readonly unknown[] = [], heading = ''): void {
    keyword.value = word.trim()
    articleIds.value = [...new Set(ids.filter((id): id is number => Number.isInteger(id)))]
    title.value = heading.trim() || `围绕「${keyword.value}」继续刷题`
    isOpen.value = true
  }

  return {
    isOpen,
    keyword,
    articleIds,
    title,
    openDrawer,
    closeDrawer: () => void (isOpen.value = false),
  }
})
