import RFB from '@novnc/novnc'
import { useEventListener, useMutationObserver } from '@vueuse/core'
import { onScopeDispose, type Ref, ref, shallowRef, watch } from 'vue'

interface VncParts {
  /** The desktop's socket; nothing is connected without one. */
  address: () => string
  canOperate: () => boolean
  /** Where the desktop is drawn. */
  screen: Readonly<Ref<HTMLElement | null>>
}

const noPassword = { password: '' }

/** The connection to a remote desktop, from when there is a place for it. */
export function useVnc({ address, canOperate, screen }: VncParts) {
  const health = ref<'connecting' | 'ready' | 'disconnected' | 'error'>('connecting')
  const error = ref('')
  const size = shallowRef<{ width: number; height: number } | null>(null)
  let client: RFB | null = null

  function leave(): void {
    const left = client
    // What it still says concerns nobody.
    client = null
    left?.disconnect()
  }

  function connect(): void {
    if (!address() || !screen.value) return
    leave()
    health.value = 'connecting'
    error.value = ''
    try {
      const own = new RFB(screen.value, address(), { credentials: noPassword })
      client = own
      own.background = 'transparent'
      own.scaleViewport = true
      own.resizeSession = false
      own.focusOnClick = true
      own.viewOnly = !canOperate()
      own.addEventListener('connect', () => {
        if (client === own) health.value = 'ready'
      })
      own.addEventListener('credentialsrequired', () => own.sendCredentials(noPassword))
      own.addEventListener('disconnect', () => {
        if (client !== own) return
        client = null
        health.value = 'disconnected'
        // Also after an orderly end by the server: nothing is left of the picture.
        error.value = 'VNC 连接已断开'
      })
    } catch {
      health.value = 'error'
      error.value = '无法初始化 VNC 客户端'
    }
  }

  watch([address, screen], connect, { flush: 'post' })
  watch(canOperate, (can) => {
    if (client) client.viewOnly = !can
  })
  onScopeDispose(leave)

  function measure(): void {
    const { width = 0, height = 0 } = screen.value?.querySelector('canvas') ?? {}
    const isKnown = health.value === 'ready' && width > 0 && height > 0
    const isNew = width !== size.value?.width || height !== size.value.height
    if (isKnown && isNew) size.value = { width, height }
  }
  const changes = { childList: true, subtree: true, attributeFilter: ['width', 'height'] }
  useMutationObserver(screen, measure, changes)
  watch(health, measure)

  return { health, error, size, connect }
}

/** Hears the user operate the desktop itself. */
export function useDesktopGestures(
  screen: Readonly<Ref<HTMLElement | null>>,
  operated: () => void,
): void {
  useEventListener(
    screen,
    ['pointerdown', 'keydown'],
    ({ isTrusted, target }) => {
      if (isTrusted && target instanceof HTMLCanvasElement) operated()
    },
    { capture: true },
  )
}
