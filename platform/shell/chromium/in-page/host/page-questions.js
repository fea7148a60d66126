/** What pages ask (`alert`, `confirm`, `prompt`): only of a user who sees them, and who may have enough. */
export default function answerPages({ ask, settle, awaitAnswer, frames, isUnseen }) {
  /** Meanwhile whoever drives an unseen page may answer; and one that asks without end is slowed down. */
  const UNASKED_MS = 1000
  /** Their pages are gone. To answer one would end the browser, and so would the browser's own answer to one that is forgotten. */
  const orphans = []

  async function showPageDialog(id, event) {
    event.preventDefault()
    const frame = frames.get(id)
    const number = (frame.asked = (frame.asked ?? 0) + 1)
    const box = number > 1 ? '不再让这个网页弹出对话框' : undefined
    const question = { ...questionOf(event), id: `page ${id} ${number}`, box }
    let isOpen = true
    let isShown = false
    const close = () => {
      isOpen = false
      clearInterval(looking)
      frame.removeEventListener('exit', orphan)
      frame.removeEventListener('loadcommit', orphan)
    }
    const orphan = ({ isTopLevel = true }) => {
      if (!isTopLevel) return
      orphans.push(event)
      close()
      settle(question.id)
    }
    const answer = (reply) => {
      if (!isOpen) return
      close()
      frame.isSilenced ||= reply.isTicked
      if (event.messageType === 'alert' || reply.button === 1) event.dialog.ok(reply.text ?? '')
      else event.dialog.cancel()
    }
    const look = () => {
      const mayAsk = frames.has(id) && !isUnseen(id) && !frame.isSilenced
      if (isShown && !mayAsk) settle(question.id)
      else if (mayAsk && !isShown) show()
      else if (!mayAsk) answer({})
    }
    const show = () => {
      isShown = true
      void ask(question, frame).then(answer)
    }
    const looking = setInterval(look, UNASKED_MS)
    frame.addEventListener('exit', orphan)
    frame.addEventListener('loadcommit', orphan)
    awaitAnswer(() => answer({}), question.id)
    if (!isUnseen(id) && !frame.isSilenced) show()
  }

  function questionOf({ messageType: type, messageText, defaultPromptText, url }) {
    return {
      message: `${new URL(url).host || '网页'} 显示：`,
      detail: messageText,
      buttons: type === 'alert' ? ['确定'] : ['取消', '确定'],
      defaultButton: type === 'alert' ? 0 : 1,
      ...(type === 'prompt' && { text: defaultPromptText ?? '' }),
    }
  }

  return { showPageDialog }
}
