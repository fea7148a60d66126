/** Pages that live in another window: their picture is shown here, and what the user does is sent there. */
export default function mirrorPages({ make, tell, stage, frames }) {
  const modifiersOf = ({ altKey, ctrlKey, metaKey, shiftKey }) =>
    altKey * 1 + ctrlKey * 2 + metaKey * 4 + shiftKey * 8

  function addMirror(id) {
    const picture = make('canvas')
    // An editable element, so that the system's input methods work.
    const keys = make('textarea', { spellcheck: false })
    const mirror = make('div', { className: 'mirror', picture }, picture, keys)
    const send = (method, params) => tell('mirrored', { id, method: `Input.${method}`, params })
    mirror.addEventListener('focus', () => keys.focus())
    passPointer(mirror, keys, send)
    passKeys(keys, send)
    frames.set(id, mirror)
    stage.append(mirror)
  }

  async function paint(id, data) {
    const picture = frames.get(id)?.picture
    if (!picture) return
    const bytes = Uint8Array.from(atob(data), (character) => character.charCodeAt(0))
    const bitmap = await createImageBitmap(new Blob([bytes]))
    Object.assign(picture, { width: bitmap.width, height: bitmap.height })
    picture.getContext('2d').drawImage(bitmap, 0, 0)
  }

  function passPointer(mirror, keys, send) {
    const buttons = ['left', 'middle', 'right']
    const pass = (type, event, more) => {
      const { left, top } = mirror.getBoundingClientRect()
      const [x, y] = [event.clientX - left, event.clientY - top]
      send('dispatchMouseEvent', { type, x, y, modifiers: modifiersOf(event), ...more })
    }
    const pressed = (event) => ({ button: buttons[event.button], clickCount: event.detail || 1 })
    mirror.addEventListener('mousedown', (event) => {
      event.preventDefault()
      keys.focus()
      pass('mousePressed', event, pressed(event))
    })
    mirror.addEventListener('mouseup', (event) => pass('mouseReleased', event, pressed(event)))
    mirror.addEventListener('mousemove', (event) => {
      const button = event.buttons & 1 ? 'left' : 'none'
      pass('mouseMoved', event, { button, buttons: event.buttons })
    })
    const onWheel = (event) => {
      event.preventDefault()
      pass('mouseWheel', event, { deltaX: event.deltaX, deltaY: event.deltaY })
    }
    mirror.addEventListener('wheel', onWheel, { passive: false })
  }

  function passKeys(keys, send) {
    const editing = { a: 'selectAll', c: 'copy', v: 'paste', x: 'cut', z: 'undo' }
    const passKey = (type, event) => {
      const isCommand = event.ctrlKey || event.metaKey
      // Text comes as input, whether keys or an input method made it.
      if (event.isComposing || (event.key.length === 1 && !isCommand)) return
      event.preventDefault()
      const { key, code, keyCode: windowsVirtualKeyCode } = event
      const command = isCommand && type === 'keyDown' && editing[key.toLowerCase()]
      send('dispatchKeyEvent', {
        type,
        key,
        code,
        windowsVirtualKeyCode,
        modifiers: modifiersOf(event),
        ...(command && { commands: [command] }),
        ...(key === 'Enter' && type === 'keyDown' && { text: '\r' }),
      })
    }
    keys.addEventListener('keydown', (event) => passKey('keyDown', event))
    keys.addEventListener('keyup', (event) => passKey('keyUp', event))
    const passText = () => {
      if (keys.value) send('insertText', { text: keys.value })
      keys.value = ''
    }
    keys.addEventListener('input', (event) => event.isComposing || passText())
    keys.addEventListener('compositionend', passText)
  }

  return { addMirror, paint }
}
