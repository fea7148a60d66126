import { LoginRequest, LoginResult, SendCodeRequest } from '@/web/model/accounts/login'
import type { CallTable } from './call'

export const loginCalls = {
  /** Each time a new code: the one before may never have come. */
  sendCode: { method: 'POST', path: '/auth/sendCode', open: true, body: SendCodeRequest },
  /** Exchanges a code for a session. */
  signIn: {
    method: 'POST',
    path: '/auth/session',
    open: true,
    once: true,
    body: LoginRequest,
    result: LoginResult,
  },
} satisfies CallTable
