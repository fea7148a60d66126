import { apiOf } from '@/web/core/api/calls'
import type { LoginRequest, SendCodeRequest } from '@/web/model/accounts/login'
import { loginCalls } from '@/web/model/calls/login'
import { readLoginAttribution } from './login-attribution'

const login = apiOf(loginCalls)
// Quiet, both of them: the form itself tells what went wrong, and nobody needs to hear it twice.
const options = { silent: true }

export const sendLoginCode = (body: SendCodeRequest) => login.sendCode({ body }, options)

type Credentials = Pick<
  LoginRequest,
  'sub' | 'subType' | 'code' | 'inviteCode' | 'registrationEntry'
>

/** Exchanges a code for a session. */
export const createAuthSession = (credentials: Credentials) =>
  login.signIn(
    { body: { ...credentials, ...readLoginAttribution(credentials.inviteCode) } },
    options,
  )
