import { computed, ref } from 'vue'
import { getStoredAttribution } from '@/web/core/tracking/attribution'
import { decodeInviteCode } from '@/web/model/invite-code'
import { inviteCodeFromLocation } from '@/web/model/invite-sharing'

const isValidCode = (code: string): boolean => decodeInviteCode(code) !== null

/** The friend's code that goes with a registration: from the address, or typed. */
export function useInviteCode() {
  const { pathname, search } = location
  const code = ref(inviteCodeFromLocation(pathname, search, getStoredAttribution()))
  const error = ref('')
  const opened = ref(code.value !== '' && !isValidCode(code.value))

  const isValid = computed(() => isValidCode(code.value))
  const isExpanded = computed(() => opened.value || error.value !== '')

  return {
    code,
    error,
    isValid,
    isExpanded,
    /** An empty code is fine: friends are optional. */
    isAcceptable: () => code.value.trim() === '' || isValid.value,
    toggle(): void {
      opened.value = !isExpanded.value
      error.value = ''
    },
    drop(): void {
      code.value = ''
      error.value = ''
      opened.value = false
    },
  }
}
export type InviteCode = ReturnType<typeof useInviteCode>
