import { Refusal } from './envelope'
import { findAccount, type Resource } from './parts'

export const streamRoutes: Resource = (api, { state, events }) => {
  // An event stream cannot carry headers, so the login comes in the address.
  api.get('/sse', (c) => {
    const token = c.req.query('token') ?? ''
    const account = findAccount(state, token)
    if (!account) throw new Refusal(401, '登录已过期，请重新登录')
    return events.serve(c, account.uid, token)
  })
}
