export { answerBridge, bridgeOf } from './answer-bridge'
export { checkChatSender, checkShellSender, checkWorkbenchSender } from './senders'
