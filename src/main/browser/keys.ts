const KEY_CODES = new Map([
  ['Tab', 9],
  ['Enter', 13],
  ['Escape', 27],
  ['ArrowDown', 40],
  ['ArrowUp', 38],
  ['ArrowLeft', 37],
  ['ArrowRight', 39],
  ['Backspace', 8],
])

/** The code of a key that an agent may press; otherwise an error that says why not. */
export function keyCodeOf(key: unknown): number {
  const code = KEY_CODES.get(String(key))
  if (code === undefined) throw new Error('不支持的按键')
  if (key === 'Enter') throw new Error('Enter 可能提交表单，请交给用户操作')
  return code
}
