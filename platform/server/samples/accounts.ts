import type { ServerState } from '@/platform/server/state'

export const samplePhone = '13800138000'

/** The account that the terminal offers, and the friend whose invite code is VD18RP-15. */
export function addSampleAccounts(state: ServerState) {
  state.addAccount({
    uid: 58021,
    phone: '13900139000',
    nickName: '周岚',
    wechat: { openId: 'wx-zhou', notifications: true },
  })
  return state.addAccount({
    uid: 60001,
    phone: samplePhone,
    nickName: '林一舟',
    inviterUid: 58021,
    wechat: { openId: 'wx-lin', notifications: true },
  })
}
