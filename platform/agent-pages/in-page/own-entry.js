/**
 * Many sites let their users in without another document: after such a press all that asked who they
 * are is gone.
 */
export default function ownEntry(asksForSecret, onEntered) {
  /** On a button, where 短信登录 and 扫码登录 only choose how. */
  const LETS_IN =
    /^(立即|马上|确认|同意并)?(登[录入陆]|注册)([/／](登录|注册))?$|^(log|sign)(in|on|up)$/i
  const LOOK_MS = 500
  const MOST_LOOKS = 120
  let timer = 0

  return (caption) => {
    if (!LETS_IN.test(caption.replace(/\s/g, '')) || !asksForSecret()) return
    clearInterval(timer)
    let [looks, gone] = [0, 0]
    timer = setInterval(() => {
      gone = asksForSecret() ? 0 : gone + 1
      // Between two of its states a page may show nothing at all.
      if (gone > 1) onEntered(caption)
      if (gone > 1 || ++looks > MOST_LOOKS) clearInterval(timer)
    }, LOOK_MS)
  }
}
