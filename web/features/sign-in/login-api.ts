import { apiClient } from '@/web/core/api/api-client'
import { type LoginRequest, LoginResult, type SendCodeRequest } from '@/web/model/login'
import { readLoginAttribution } from './login-attribution'

// Quiet, both of them: the form itself tells what went wrong, and nobody needs to hear it twice.
const options = { silent: true }

export const sendLoginCode = (body: SendCodeRequest) =>
  apiClient.post('/auth/sendCode', body, options)

type Credentials = Pick<
  LoginRequest,
  'sub' | 'subType' | 'code' | 'inviteCode' | 'registrationEntry'
>

/** Exchanges a code for a session. */
export const createAuthSession = (credentials: Credentials) =>
  apiClient.post(
    '/auth/session',
    { ...credentials, ...readLoginAttribution(credentials.inviteCode) },
    { ...options, result: LoginResult },
  )
