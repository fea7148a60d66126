import { onScopeDispose, type Ref, ref, watch } from 'vue'

/** What becomes of something typed when its place closes, in a sentence; null when nothing is at stake. */
type Fate = () => string | null

const places = new Set<Fate>()

/** What leaving the page would do to something typed. */
export const fateOfText = (): string | null =>
  [...places].map((fate) => fate()).find((text) => text !== null) ?? null

/** What is typed to find something is no text of the user's; `data-kept` marks what outlives the page. */
const KEPT = '[type=search], [role=combobox], [data-kept]'

const textOf = (field: HTMLElement) =>
  'value' in field ? String(field.value) : (field.textContent ?? '')

/** What was typed into an element's fields, while they are there. */
function followTyping() {
  const before = new Map<HTMLElement, string>()
  return {
    note: ({ target }: Event): void => {
      if (!(target instanceof HTMLElement) || before.has(target)) return
      if (!target.closest(KEPT)) before.set(target, textOf(target))
    },
    isChanged: () =>
      [...before].some(([field, text]) => field.isConnected && textOf(field) !== text),
    forget: () => before.clear(),
  }
}

/**
 * For what covers the page: closing it, or leaving the page, asks first when something typed is at
 * stake. `unsaved` is the owner's word for it, a text if it is not simply lost; without one, a field
 * counts that no longer holds what it held before.
 */
export function useCarefulClosing(open: Ref<boolean>, unsaved: () => boolean | string | undefined) {
  const typing = followTyping()
  const isAsking = ref(false)
  function fate(): string | null {
    const word = open.value && (unsaved() ?? typing.isChanged())
    return word === true ? '刚才填写的内容会丢失。' : word || null
  }
  places.add(fate)
  onScopeDispose(() => places.delete(fate))
  watch(open, () => {
    typing.forget()
    isAsking.value = false
  })
  return {
    isAsking,
    fate,
    /** Of the event `beforeinput`. */
    noteField: typing.note,
    close(): void {
      if (fate()) isAsking.value = true
      else open.value = false
    },
  }
}
