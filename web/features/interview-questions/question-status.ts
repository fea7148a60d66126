import { defineStore } from 'pinia'
import { shallowRef } from 'vue'
import { z } from 'zod'

const KEY = 'vandu-apply-question-status'

const Keys = z
  .array(z.string())
  .catch([])
  .transform((keys) => new Set(keys))
const Marks = z.object({ mastered: Keys, favorited: Keys })
type Marks = z.output<typeof Marks>

function readMarks(): Marks | null {
  try {
    return Marks.parse(JSON.parse(localStorage.getItem(KEY) ?? ''))
  } catch {
    return null
  }
}

/** Which questions the user has mastered and which are favourites; this browser remembers it. */
export const useQuestionStatus = defineStore('question-status', () => {
  const marks = shallowRef<Marks>(readMarks() ?? { mastered: new Set(), favorited: new Set() })
  let isSaved = true

  function toggle(kind: keyof Marks, key: string | null | undefined): void {
    if (!key) return
    // Another tab may have marked something since.
    const known = (isSaved && readMarks()) || marks.value
    const keys = new Set(known[kind])
    if (!keys.delete(key)) keys.add(key)
    marks.value = { ...known, [kind]: keys }
    isSaved = false
    const { mastered, favorited } = marks.value
    const text = JSON.stringify({ mastered: [...mastered], favorited: [...favorited] })
    localStorage.setItem(KEY, text)
    isSaved = true
  }

  return {
    isMastered: (key: string | null | undefined) => marks.value.mastered.has(key ?? ''),
    isFavorited: (key: string | null | undefined) => marks.value.favorited.has(key ?? ''),
    toggleMastered: (key: string | null | undefined) => toggle('mastered', key),
    toggleFavorited: (key: string | null | undefined) => toggle('favorited', key),
  }
})
