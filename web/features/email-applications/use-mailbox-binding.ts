import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { failureText, tellInPlace } from '@/web/core/failure'
import type { EmailMailbox } from '@/web/model/applications/email-mailbox'
import { emailApplicationApi } from './email-application-api'
import { mailboxPresets, mailDomain } from './mailbox-providers'

const standard = mailboxPresets['qq.com']!

interface BindingParts {
  /** The calls are for this profile, whichever becomes the current one. */
  profileId: number
  /** The one that is bound. */
  mailbox: EmailMailbox | null
  bound: (mailbox: EmailMailbox) => void
  unbound: () => void
}

/** Binds a mailbox to a profile, with its code or, once the account has verified it, without. */
export function useMailboxBinding({ profileId, mailbox, bound, unbound }: BindingParts) {
  const { email = '', host = standard.host, port = standard.port, displayName = '' } = mailbox ?? {}
  const form = reactive({ email, authorizationCode: '', host, port, displayName, profileId })
  const showsServer = ref(false)
  const verified = shallowRef<EmailMailbox[]>([])
  const current = shallowRef(mailbox)
  /** A new code is wanted for a mailbox that is verified already. */
  const renewsCode = ref(false)
  const busy = ref(false)
  const error = ref('')

  const known = computed(() => {
    const wanted = form.email.trim().toLowerCase()
    const isKnown = (one: EmailMailbox) =>
      one.email.toLowerCase() === wanted && one.id !== current.value?.id
    return renewsCode.value ? undefined : verified.value.find(isKnown)
  })

  function forgetCode(): void {
    renewsCode.value = false
    form.authorizationCode = ''
  }

  // At once: the code typed next belongs to the new address.
  watch(
    () => form.email,
    (address) => {
      forgetCode()
      const preset = mailboxPresets[mailDomain(address)]
      Object.assign(form, preset)
      showsServer.value = !preset && address.trim() !== ''
    },
    { flush: 'sync' },
  )

  async function run(fallback: string, act: () => Promise<void>): Promise<void> {
    if (busy.value) return
    busy.value = true
    error.value = ''
    try {
      await act()
    } catch (failure) {
      error.value = failureText(failure, fallback)
    } finally {
      busy.value = false
    }
  }

  emailApplicationApi
    .mailboxes()
    .then((list) => (verified.value = list))
    .catch((failure) => (error.value = tellInPlace(failure, '发件邮箱加载失败，请刷新重试')))

  return {
    form,
    showsServer,
    renewsCode,
    known,
    current,
    busy,
    error,
    bind: () =>
      run('邮箱操作未完成，请检查后重试', async () => {
        const next = await emailApplicationApi.bind({ body: form })
        forgetCode()
        bound(next)
      }),
    select: ({ id: mailboxId }: EmailMailbox) =>
      run('邮箱操作未完成，请重试', async () =>
        bound(await emailApplicationApi.selectMailbox({ body: { profileId, mailboxId } })),
      ),
    unbind: () =>
      run('邮箱操作未完成，请检查后重试', async () => {
        await emailApplicationApi.unbind({ query: { profileId } })
        verified.value = verified.value.filter(({ id }) => id !== current.value?.id)
        current.value = null
        form.email = ''
        unbound()
      }),
  }
}
