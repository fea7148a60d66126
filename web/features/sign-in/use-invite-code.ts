import { computed, ref } from 'vue'
import { getStoredAttribution } from '@/web/core/tracking/attribution'
import { decodeInviteCode } from '@/web/model/accounts/invite-code'
import { inviteCodeFromLocation } from '@/web/model/accounts/invite-sharing'

const isValidCode = (code: string): boolean => decodeInviteCode(code) !== null

/** The friend's code that goes with a registration: from the address, or typed. */
export function useInviteCode() {
  const { pathname, search } = location
  const code = ref(inviteCodeFromLocation(pathname, search, getStoredAttribution()))
  const error = ref('')
  const opened = ref(code.value !== '' && !isValidCode(code.value))

  const isValid = computed(() => isValidCode(code.value))

  return {
    code,
    error,
    isValid,
    /** The field is in sight. */
    opened,
    /** An empty code is fine: friends are optional. */
    isAcceptable: () => code.value.trim() === '' || isValid.value,
    toggle(): void {
      opened.value = !opened.value
      error.value = ''
    },
    /** The field stays in sight while the code is being mended. */
    refuse(reason: string): void {
      error.value = reason
      opened.value = true
    },
    drop(): void {
      code.value = ''
      error.value = ''
      opened.value = false
    },
  }
}
export type InviteCode = ReturnType<typeof useInviteCode>
