import { Refusal } from './http/envelope'
import { findLogin, type OldResource } from './parts'

export const streamRoutes: OldResource = (api, { state, events }) => {
  // An event stream cannot carry headers, so the login comes in the address.
  api.get('/sse', (c) => {
    const token = c.req.query('token') ?? ''
    const login = findLogin(state, token)
    if (!login) throw new Refusal(401, '登录已过期，请重新登录')
    return events.serve(c, login.account.uid, token)
  })
}
