import { onScopeDispose, type Ref, ref, watch } from 'vue'

const holders = new Set<() => boolean>()

/** Whether something typed would be lost with the page. */
export const hasUnsavedText = (): boolean => [...holders].some((holds) => holds())

/** Leaving the page asks first, as long as the caller lives and holds something unsaved. */
export function holdText(isUnsaved: () => boolean): void {
  holders.add(isUnsaved)
  onScopeDispose(() => holders.delete(isUnsaved))
}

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
 * For what covers the page: closing it asks first when something typed would be lost. `unsaved` is
 * the owner's word for it; without one, a field counts that no longer holds what it held before.
 */
export function useCarefulClosing(open: Ref<boolean>, unsaved: () => boolean | undefined) {
  const typing = followTyping()
  const isAsking = ref(false)
  const isUnsaved = () => open.value && (unsaved() ?? typing.isChanged())
  holdText(isUnsaved)
  watch(open, () => {
    typing.forget()
    isAsking.value = false
  })
  return {
    isAsking,
    /** Of the event `beforeinput`. */
    noteField: typing.note,
    close(): void {
      if (isUnsaved()) isAsking.value = true
      else open.value = false
    },
  }
}
