import { computed, ref, watch } from 'vue'

export interface ShownPage {
  id: string
  url: string
  error: string | null
  loading?: boolean | undefined
}

/** What the address field of a browser shows: its page's address, or what the user types there. */
export function useAddress(tab: () => ShownPage | undefined) {
  const address = ref('')
  /** The user's own text, which may be on its way. */
  const typed = ref<'no' | 'still' | 'sent'>('no')
  const isLoading = computed(() => tab()?.loading === true)

  watch(isLoading, (now) => {
    if (!now && typed.value === 'sent') typed.value = 'no'
  })
  watch(
    [() => tab()?.id, () => tab()?.url, () => tab()?.error, typed],
    ([id, url = '', error], [before]) => {
      // What was typed for a page that did not open can be mended.
      const isKept = typed.value !== 'no' || (error && !isLoading.value)
      if (id !== before) typed.value = 'no'
      if (id !== before || !isKept) address.value = url
    },
    { immediate: true },
  )

  return {
    address,
    onInput: () => void (typed.value = 'still'),
    onSent: () => void (typed.value = 'sent'),
    onLeft: () => {
      if (typed.value === 'still') typed.value = 'no'
    },
  }
}
