import { randomUUID } from 'node:crypto'
import type { WebSocket } from 'ws'
import type { PageInputAction } from '@/web/model/browsers/page-input'
import { Hands } from './input'
import { Keys } from './keysyms'
import type { Viewer } from './page-stream'
import { Screencast } from './screencast'

/** The remote framebuffer protocol, as far as a picture with mouse and keyboard needs it (RFC 6143). */
const VERSION = 'RFB 003.008\n'
const NO_PASSWORD = 1
const TIGHT = 7
const JPEG = 0x90
const NEW_SIZE = -223
/** 32 bits for each pixel: what pictures in another encoding would come in. */
const PIXELS = [32, 24, 0, 1, 0, 255, 0, 255, 0, 255, 0, 8, 16, 0, 0, 0]
const WHEEL_STEP = 50
const LONGEST_MESSAGE = 1_000_000
/** Buttons of the wheel, by their bits. */
const wheels: [bit: number, deltaX: number, deltaY: number][] = [
  [8, 0, -WHEEL_STEP],
  [16, 0, WHEEL_STEP],
  [32, -WHEEL_STEP, 0],
  [64, WHEEL_STEP, 0],
]

/** How long each message of the client is; two tell their length themselves. */
function lengthOf(message: Buffer): number {
  switch (message[0]) {
    case 0:
      return 20
    case 2:
      return message.length < 4 ? 4 : 4 + 4 * message.readUInt16BE(2)
    case 3:
      return 10
    case 4:
      return 8
    case 5:
      return 6
    case 6:
      return message.length < 8 ? 8 : 8 + message.readUInt32BE(4)
    default:
      throw new Error(`Unknown message ${message[0]}`)
  }
}

const words = (...values: number[]) => {
  const bytes = Buffer.alloc(values.length * 2)
  values.forEach((value, place) => bytes.writeUInt16BE(value, place * 2))
  return bytes
}
const long = (value: number) => {
  const bytes = Buffer.alloc(4)
  bytes.writeInt32BE(value)
  return bytes
}
/** Seven bits at a time, the lowest first. */
const compact = (value: number) =>
  value < 0x80
    ? Buffer.of(value)
    : value < 0x4000
      ? Buffer.of((value & 0x7f) | 0x80, value >> 7)
      : Buffer.of((value & 0x7f) | 0x80, ((value >> 7) & 0x7f) | 0x80, value >> 14)

const update = (width: number, height: number, encoding: number, ...content: Buffer[]) =>
  Buffer.concat([words(0, 1, 0, 0, width, height), long(encoding), ...content])

/** Shows a browser as the screen of a remote desktop. */
export function serveRemoteDesktop(socket: WebSocket, { browser, mayAct, onActed }: Viewer) {
  const hands = new Hands(browser)
  const keys = new Keys()
  let size = browser.size
  let unread = Buffer.alloc(0)
  /** A picture that nobody has asked for yet. */
  let waiting: Buffer | null = null
  let isAsked = false
  let buttons = 0
  let gestureId = ''

  const screencast = new Screencast(browser, ({ width, height }, jpeg) => {
    if (width !== size.width || height !== size.height) {
      size = { width, height }
      screencast.show(width)
      socket.send(update(width, height, NEW_SIZE))
    }
    waiting = update(width, height, TIGHT, Buffer.of(JPEG), compact(jpeg.length), jpeg)
    deliver()
  })
  function deliver() {
    if (!isAsked || !waiting) return
    socket.send(waiting)
    waiting = null
    isAsked = false
    screencast.acknowledge()
  }

  function act(action: PageInputAction | null) {
    if (!action || !mayAct()) return
    onActed()
    hands.act(action).catch(() => {})
  }
  function point(now: number, x: number, y: number) {
    const at = { x: Math.min(1, x / size.width), y: Math.min(1, y / size.height) }
    const before = buttons
    buttons = now
    const wheel = wheels.find(([bit]) => now & bit & ~before)
    if (wheel) act({ type: 'wheel', ...at, deltaX: wheel[1], deltaY: wheel[2] })
    else if (now & 5 & ~before) {
      gestureId = randomUUID()
      const button = now & 4 ? 'right' : 'left'
      act({ type: 'pointer', phase: 'down', gestureId, button, ...at })
    } else if (before & 5) {
      const phase = now & 5 ? 'move' : 'up'
      act({ type: 'pointer', phase, gestureId, button: 'left', ...at })
    } else act({ type: 'move', ...at })
  }

  function receive(message: Buffer) {
    if (message[0] === 3) {
      isAsked = true
      deliver()
    }
    if (message[0] === 4) act(keys.press(message.readUInt32BE(4), message[1] === 1))
    if (message[0] === 5) point(message[1]!, message.readUInt16BE(2), message.readUInt16BE(4))
  }

  /** What the two sides say before the first picture: how long the client's part is, and the answer. */
  const greetings: [length: number, answer: () => Buffer][] = [
    [VERSION.length, () => Buffer.of(1, NO_PASSWORD)],
    [1, () => long(0)],
    [
      1,
      () => {
        screencast.show(size.width)
        const name = Buffer.from('岚舟求职')
        const { width, height } = size
        return Buffer.concat([words(width, height), Buffer.from(PIXELS), long(name.length), name])
      },
    ],
  ]

  socket.on('message', (data: Buffer) => {
    unread = Buffer.concat([unread, data])
    try {
      while (unread.length > 0) {
        const [greeting] = greetings
        const length = greeting?.[0] ?? lengthOf(unread)
        if (length > LONGEST_MESSAGE) throw new Error('The message is too long')
        if (unread.length < length) return
        if (greeting) {
          greetings.shift()
          socket.send(greeting[1]())
        } else receive(unread.subarray(0, length))
        unread = unread.subarray(length)
      }
    } catch {
      socket.close(1002)
    }
  })
  socket.on('close', () => {
    hands.letGo()
    screencast.end()
  })
  socket.send(Buffer.from(VERSION))
  return {}
}
