import { computed, nextTick, reactive, ref, watch } from 'vue'
import { useQuestionStatus } from '@/web/features/interview-questions'
import type { InterviewQuestion } from '@/web/model/interviews/interview-question'
import type { InterviewReportDetail } from '@/web/model/interviews/report-requests'
import { targetTerms } from '@/web/model/interviews/report-target'
import {
  categoryTree,
  cleanSubjective,
  countQuestions,
  focusLabel,
  groupQuestions,
  type IndexFocus,
  narrowGroups,
  type QuestionFilter,
  rankQuestions,
  scopeTexts,
} from './question-bank'
import { scrollToPart } from './scroll-to-part'
import { rankSources } from './source-list'

/** The questions and write-ups of a report, as the user narrows them. */
export function useQuestionBank(report: () => InterviewReportDetail | null) {
  const marks = useQuestionStatus()
  const filter = ref<QuestionFilter>('all')
  const focus = ref<IndexFocus>(null)

  const terms = computed(() => {
    const shown = report()
    return shown ? targetTerms(shown) : []
  })
  const subjective = computed(() => cleanSubjective(report()?.subjectiveQAs ?? []))
  const companies = computed(() => report()?.companies ?? [])
  const objective = computed(() =>
    rankQuestions(report()?.objectiveQuestions ?? [], terms.value, companies.value),
  )
  const groups = computed(() => groupQuestions(objective.value))
  const tree = computed(() => categoryTree(groups.value))

  const passes = ({ sourceId }: InterviewQuestion): boolean => {
    if (filter.value === 'all') return true
    if (!sourceId) return false
    if (filter.value === 'favorited') return marks.isFavorited(sourceId)
    return marks.isMastered(sourceId) === (filter.value === 'mastered')
  }
  const visible = computed(() => narrowGroups(groups.value, passes, focus.value))
  const frequent = computed(() => narrowGroups(visible.value, ({ frequency }) => frequency > 1))
  const rare = computed(() => narrowGroups(visible.value, ({ frequency }) => frequency <= 1))
  const sources = computed(() =>
    rankSources(report()?.articles ?? [], terms.value, visible.value, companies.value),
  )

  const counts = computed(() => {
    const count = (isMarked: (key: string) => boolean) =>
      objective.value.filter(({ sourceId }) => sourceId && isMarked(sourceId)).length
    const mastered = count(marks.isMastered)
    const all = objective.value.length
    return { all, favorited: count(marks.isFavorited), mastered, unmastered: all - mastered }
  })
  const shownCount = computed(() => countQuestions(visible.value))
  const label = computed(() => focusLabel(focus.value, visible.value))
  const scope = computed(() => scopeTexts(filter.value, label.value, visible.value))

  const expanded = ref(new Set<string>())
  watch(
    () => tree.value.map(({ name }) => name).join('\n'),
    (names) => (expanded.value = new Set(names.split('\n'))),
    { immediate: true },
  )
  function toggleExpanded(name: string): void {
    const next = new Set(expanded.value)
    if (!next.delete(name)) next.add(name)
    expanded.value = next
  }

  const isFocused = (wanted: IndexFocus): boolean =>
    JSON.stringify(focus.value) === JSON.stringify(wanted)

  /** Once more: all questions again. */
  async function toggleFocus(wanted: IndexFocus): Promise<void> {
    if (isFocused(wanted)) {
      focus.value = null
      return
    }
    focus.value = wanted
    if (wanted?.kind === 'parent') expanded.value = new Set([...expanded.value, wanted.name])
    await nextTick()
    scrollToPart('objective-questions')
  }

  function showAll(): void {
    focus.value = null
    filter.value = 'all'
  }
  // Another report has other categories.
  watch(() => report()?.reportId, showAll)

  return reactive({
    filter,
    focus,
    subjective,
    objective,
    groups,
    tree,
    visible,
    frequent,
    rare,
    sources,
    counts,
    shownCount,
    label,
    scope,
    expanded,
    toggleExpanded,
    isFocused,
    toggleFocus,
    showAll,
  })
}

export type QuestionBank = ReturnType<typeof useQuestionBank>
