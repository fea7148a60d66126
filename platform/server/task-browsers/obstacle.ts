import type { AttentionTodo } from '@/web/model/attention'
import type { Outcome } from './errand'

/** What only the user can do on a page, and what the agent says about it. */
export interface Obstacle {
  says: string
  todo: Omit<AttentionTodo, 'id' | 'createdAt'>
}

export type UserTask = 'login' | 'verification'

export const loginNeeded: Obstacle = {
  says: '官网需要你本人登录。登录后告诉我，我接着填写。',
  todo: { kind: 'action', action: '登录招聘官网' },
}

/** What a to-do of this kind has left to the user. */
export function userTaskOf({ kind, action }: AttentionTodo): UserTask | undefined {
  if (kind === 'verification') return 'verification'
  return action === loginNeeded.todo.action ? 'login' : undefined
}

/** `done`: what the user says to have just done. */
export function obstacleOn(
  { view: { place, title, problem, puzzle }, isStuck }: Outcome,
  done: UserTask | undefined,
): Obstacle | null {
  if (isStuck) {
    const says = `官网提示「${problem}」，档案里没有这些内容。请在网页上补充，附件可以发在这里，再告诉我。`
    return { says, todo: { kind: 'action', action: '自行填写必填内容' } }
  }
  if (place === 'other') {
    const says = `我在「${title}」没有找到申请表。请在网页上打开申请表，再告诉我。`
    return { says, todo: { kind: 'action', action: '手动操作打开申请表' } }
  }
  if (place === 'login') {
    if (!done) return loginNeeded
    const checkResult = done === 'login' ? 'not_logged_in' : 'session_lost'
    const nextStep = problem
      ? `网页提示${problem}，改正后再点登录`
      : '在网页里填好手机号、密码和图形验证码，再点登录'
    const says = '我检查了页面，官网还停在登录页。登录后再告诉我。'
    return { says, todo: { ...loginNeeded.todo, checkResult, nextStep } }
  }
  if (place !== 'verification' || !puzzle) return null
  const todo = {
    kind: 'verification',
    action: '完成拼图验证',
    visualCaptcha: { arm: 'dialog', type: 'slide', region: puzzle },
  } as const
  if (done !== 'verification') {
    return { says: '官网要求完成拼图验证，这一步需要你来操作。', todo }
  }
  const nextStep = '把滑块拖到拼图和缺口重合的位置，再点网页上的确认'
  return {
    says: '我检查了页面，拼图验证还没有通过，请再试一次。',
    todo: { ...todo, checkResult: 'verification_required', nextStep },
  }
}
