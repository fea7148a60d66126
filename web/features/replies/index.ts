export { markdownToPlainText } from './chat-markdown'
export { default as ReplyText } from './ReplyText.vue'
