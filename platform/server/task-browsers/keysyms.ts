import type { PageInputAction } from '@/web/model/browsers/page-input'

/** Keys that write nothing, by their numbers in the window system that remote desktops speak of. */
const named: Record<number, [key: string, keyCode: number]> = {
  0xff08: ['Backspace', 8],
  0xff09: ['Tab', 9],
  0xff0d: ['Enter', 13],
  0xff8d: ['Enter', 13],
  0xff1b: ['Escape', 27],
  0xff50: ['Home', 36],
  0xff51: ['ArrowLeft', 37],
  0xff52: ['ArrowUp', 38],
  0xff53: ['ArrowRight', 39],
  0xff54: ['ArrowDown', 40],
  0xff55: ['PageUp', 33],
  0xff56: ['PageDown', 34],
  0xff57: ['End', 35],
  0xffff: ['Delete', 46],
}

/** Alt, Ctrl, Meta (as Ctrl) and Shift, left and right, as the bits of `modifiers`. */
const modifierBits: Record<number, number> = {
  0xffe9: 1,
  0xffea: 1,
  0xffe3: 2,
  0xffe4: 2,
  0xffe7: 2,
  0xffe8: 2,
  0xffeb: 2,
  0xffec: 2,
  0xffe1: 8,
  0xffe2: 8,
}

const SHIFT = 8
const UNICODE = 0x1000000

const characterOf = (keysym: number) => {
  if (keysym >= UNICODE && keysym <= UNICODE + 0x10ffff) {
    return String.fromCodePoint(keysym - UNICODE)
  }
  return keysym >= 0x20 && keysym <= 0xff ? String.fromCharCode(keysym) : ''
}

/** Turns pressed keys into input; it remembers which modifier keys are held. */
export class Keys {
  #held = new Set<number>()

  press(keysym: number, isDown: boolean): PageInputAction | null {
    if (modifierBits[keysym]) {
      if (isDown) this.#held.add(keysym)
      else this.#held.delete(keysym)
      return null
    }
    if (!isDown) return null
    const modifiers = [...this.#held].reduce((bits, held) => bits | modifierBits[held]!, 0)
    const [key, keyCode] = named[keysym] ?? []
    if (key && keyCode) return { type: 'key', key, code: key, keyCode, modifiers }
    const text = characterOf(keysym)
    if (text === '') return null
    if ((modifiers & ~SHIFT) === 0) return { type: 'text', text }
    return { type: 'key', key: text, keyCode: text.toUpperCase().charCodeAt(0) & 0xff, modifiers }
  }
}
