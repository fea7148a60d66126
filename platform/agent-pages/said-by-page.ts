/** A step of an agent's has come to nothing but what the page has said, in a window of the browser's own. */
export class SaidByPage extends Error {
  constructor(readonly said: string) {
    super(`Error: 网页提示：${said}`)
  }
}
