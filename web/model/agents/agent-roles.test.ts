import { expect, it } from 'vitest'
import { assertAgentAction } from './agent-roles'

const NO_PAGES = '求职助手只负责协调；浏览器操作必须交给独立投递 Agent'
const NO_DELEGATION = '投递 Agent 只执行本岗位；新岗位由求职助手创建独立任务'

function refusalOf(kind: string, action: string) {
  try {
    assertAgentAction(kind, action)
    return null
  } catch (error) {
    return (error as Error).message
  }
}

it.each([
  ['conversation', 'start_applications', null],
  ['conversation', 'observe', NO_PAGES],
  ['conversation', 'agent_api', NO_PAGES],
  ['something else', 'tabs', NO_PAGES],
  ['application', 'observe', null],
  ['application', 'application_status', null],
  ['application', 'coach_tool', NO_DELEGATION],
  ['application', 'start_application', NO_DELEGATION],
])('an agent of a %s asks for %s', (kind, action, refusal) => {
  expect(refusalOf(kind, action)).toBe(refusal)
})
