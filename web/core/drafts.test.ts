import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { nextTick, ref } from 'vue'
import { useDrafts, useFormDraft, useTextDraft } from './drafts'

const fresh = () => ({ title: '', note: '旧', tags: ['a'] })

beforeEach(() => sessionStorage.clear())
afterEach(() => void vi.unstubAllGlobals())

it('gives a form back what was changed in it, on top of what it holds by now', () => {
  const mine = useDrafts(() => 7)
  mine.keep('event', fresh(), { ...fresh(), note: '复盘', title: '一面' })
  const newer = { ...fresh(), tags: ['b'] }
  expect(mine.find('event', newer)).toEqual({ title: '一面', note: '复盘', tags: ['b'] })
  expect(useDrafts(() => 8).find('event', newer)).toBeNull()
  expect(useDrafts(() => null).find('event', newer)).toBeNull()
  expect(mine.find('event', { title: 1 })).toBeNull()

  mine.keep('event', fresh(), fresh())
  expect(mine.find('event', fresh())).toBeNull()
})

it('keeps a form while it is open, until it was saved or given up', async () => {
  const drafts = useDrafts(() => 7)
  const fields = ref(fresh())
  const draft = useFormDraft(fields, drafts)
  draft.open('event', fresh())
  fields.value.note = '写到一半'
  await nextTick()
  expect(drafts.find('event', fresh())?.note).toBe('写到一半')
  draft.drop()
  fields.value.note = '以后'
  await nextTick()
  expect(drafts.find('event', fresh())).toBeNull()
})

it('tells that something would be lost, also when it was brought back and not touched since', () => {
  const drafts = useDrafts(() => 7)
  const draft = useFormDraft(ref(fresh()), drafts)
  draft.open('event', fresh())
  expect(draft.isChanged.value).toBe(false)
  drafts.keep('event', fresh(), { ...fresh(), note: '写到一半' })
  draft.open('event', fresh())
  expect(draft.isChanged.value).toBe(true)
})

it('has a text for each name, also for a writer who is known only later', () => {
  const name = ref('a')
  const text = useTextDraft(
    () => name.value,
    useDrafts(() => 7),
  )
  text.value = '给甲'
  name.value = 'b'
  expect(text.value).toBe('')
  name.value = 'a'
  expect(text.value).toBe('给甲')

  const known = ref<number | null>(null)
  const later = useTextDraft(
    () => 'a',
    useDrafts(() => known.value),
  )
  expect(later.value).toBe('')
  known.value = 7
  expect(later.value).toBe('给甲')
})

it('keeps what was written in the desktop client beyond its window', () => {
  vi.stubGlobal('vanduChat', {})
  useDrafts(() => 7).keep('chat', { text: '' }, { text: '想投' })
  sessionStorage.clear()
  expect(useDrafts(() => 7).find('chat', { text: '' })).toEqual({ text: '想投' })
})
