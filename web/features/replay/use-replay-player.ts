import { useIntervalFn, useResizeObserver } from '@vueuse/core'
import { nextTick, onScopeDispose, ref, type ShallowRef, shallowRef, watch } from 'vue'
import {
  CUSTOM_EVENT,
  replayedPageRules,
  type TimedEvent,
} from '@/web/model/browsers/replay-actions'
import { loadPlayer, type ReplayPlayer, wearPlayerStyle } from './player-files'
import { isWithin, spanOf } from './replay-timeline'

const LOOK_EVERY = 1200
const STALLED_AFTER = 3500
const NUDGE = 250
/** Smaller steps are no progress. */
const STEP = 16
/** Nobody is nudged this close to the end. */
const END_MARGIN = 1000
const CONTROLLER_HEIGHT = 70
/** Nothing happens in the replay (in the recorder's words: the document is read). */
const NO_EVENT = 0

const OUTSIDE_RECORDING = '该操作不在当前录制范围内，仍可查看左侧记录。'

interface PlayerParts {
  container: Readonly<ShallowRef<HTMLElement | null>>
  /** Names the recording: another one starts anew, more of the same goes on. */
  path: () => string | undefined
  events: () => readonly TimedEvent[]
  /** More is to come. */
  isGrowing: () => boolean
  /** Where a recording that is new here is to open. */
  openAt: () => number | null
}

/**
 * What the player gets is its own: it writes into its events. The marks of who acted only keep
 * their time: it would draw each of them.
 */
const copyOf = (events: readonly TimedEvent[]): TimedEvent[] =>
  structuredClone(
    events.map((event) =>
      event.type === CUSTOM_EVENT
        ? { type: NO_EVENT, data: {}, timestamp: event.timestamp }
        : event,
    ),
  )

export type PlayerState = 'playing' | 'paused' | 'unknown'

/** The player of a recording: built when there is one, fed when it grows, moved by the page. */
export function useReplayPlayer({ container, path, events, isGrowing, openAt }: PlayerParts) {
  const player = shallowRef<ReplayPlayer | null>(null)
  const currentTime = ref(0)
  const state = ref<PlayerState>('unknown')
  const status = ref('等待回放数据...')
  const code = ref('')
  const notice = ref('')

  let generation = 0
  let builtPath: string | undefined
  let played = new Set<TimedEvent>()
  let pendingSeek: number | null = null
  /** The replay has caught up with a task that goes on. */
  let waitsForMore = false
  let progress = { position: 0, at: 0 }
  const noteProgress = (position: number) => {
    progress = { position, at: Date.now() }
  }

  /** The player may be gone or have no such moment: then it stays as it is. */
  function tryTo(move: () => void): void {
    try {
      move()
    } catch {
      // Nothing else depends on it.
    }
  }

  /** Where the replay stood when its player went away. */
  let left = { at: 0, isPlaying: false }

  function tearDown(): void {
    const old = player.value
    if (old) {
      left = { at: currentTime.value, isPlaying: state.value === 'playing' }
      const replayer = old.getReplayer()
      player.value = null
      tryTo(() => old.$destroy())
      tryTo(() => replayer.destroy())
    }
    state.value = 'unknown'
    currentTime.value = 0
    waitsForMore = false
    container.value?.replaceChildren()
  }

  function sizeOf(element: HTMLElement) {
    const height = Math.max(0, element.clientHeight - CONTROLLER_HEIGHT)
    return { width: element.clientWidth, height }
  }

  function listenTo(built: ReplayPlayer): void {
    built.addEventListener('ui-update-current-time', (news) => {
      if (player.value !== built) return
      currentTime.value = Math.max(0, (news as { payload: number }).payload)
      noteProgress(currentTime.value)
    })
    built.addEventListener('ui-update-player-state', (news) => {
      if (player.value !== built) return
      const { payload } = news as { payload: string }
      state.value = payload === 'playing' || payload === 'paused' ? payload : 'unknown'
      const isAtEnd = currentTime.value >= built.getMetaData().totalTime - STEP
      // The player would play on from there, and stop at once.
      if (state.value === 'playing' && isAtEnd && !isGrowing()) playFrom(built, 0)
      if (state.value === 'playing') waitsForMore = false
      else noteProgress(currentTime.value)
    })
    built.addEventListener('finish', () => {
      waitsForMore = player.value === built && isGrowing()
    })
  }

  /** The player speaks English, where it speaks at all. */
  function nameControls(target: HTMLElement): void {
    const name = (selector: string, label: string) =>
      target.querySelector(selector)?.setAttribute('aria-label', label)
    name('.rr-progress__slider', '播放进度')
    name('.rr-controller__btns > button:first-child', '播放或暂停')
    name('.rr-controller__btns > button:last-child', '全屏播放')
    name('.switch input', '跳过静止')
    name('iframe', '当时的网页')
    // Its fields and links are only looked at.
    target.querySelector('iframe')?.setAttribute('tabindex', '-1')
  }

  async function build(): Promise<void> {
    const mine = ++generation
    const given = events()
    await nextTick()
    if (mine !== generation) return
    const target = container.value
    if (!target) {
      status.value = '回放容器初始化失败'
      code.value = 'missing_root'
      return
    }
    tearDown()
    const isSame = path() === builtPath
    if (given.length === 0) {
      status.value = '当前录制段无可播放事件'
      return
    }
    status.value = '正在加载回放...'
    const Player = await loadPlayer()
    if (mine !== generation) return
    if (!Player) {
      status.value = '回放播放器加载失败，请检查网络连接后重试'
      code.value = 'player_not_ready'
      return
    }
    try {
      const built = new Player({
        target,
        props: {
          events: copyOf(given),
          autoPlay: false,
          skipInactive: false,
          showController: true,
          // The keyboard stays with whoever is writing beside the replay.
          triggerFocus: false,
          useVirtualDom: false,
          insertStyleRules: replayedPageRules,
          ...sizeOf(target),
        },
      })
      player.value = built
      played = new Set(given)
      builtPath = path()
      listenTo(built)
      nameControls(target)
      noteProgress(0)
      status.value = ''
      code.value = ''
      if (isSame && left.at > 0) built.goto(left.at, left.isPlaying)
      const first = isSame ? null : openAt()
      const wanted = pendingSeek ?? first
      pendingSeek = null
      if (wanted !== null) seek(wanted)
    } catch (error) {
      status.value = `回放渲染失败: ${error instanceof Error ? error.message : String(error)}`
      code.value = 'render_failed'
    }
  }

  /** The clock that the player shows stops at the end, and starts only with a replay that stood. */
  function playFrom(shown: ReplayPlayer, offset: number): void {
    tryTo(() => shown.pause())
    tryTo(() => shown.goto(offset, true))
  }

  /** Hands over what has been recorded since; false when that is not all that has changed. */
  function feed(shown: ReplayPlayer, given: readonly TimedEvent[]): boolean {
    const fresh = given.filter((event) => !played.has(event))
    if (path() !== builtPath || given.length !== played.size + fresh.length) return false
    // For a moment the player doesn't know yet that it has come to an end.
    const isAtEnd = state.value === 'playing' && currentTime.value >= shown.getMetaData().totalTime
    const goesOn = (waitsForMore || isAtEnd) && fresh.length > 0
    for (const event of fresh) played.add(event)
    for (const event of copyOf(fresh)) shown.addEvent(event)
    if (goesOn) playFrom(shown, currentTime.value)
    return true
  }

  function seek(time: number): void {
    const span = spanOf(events())
    if (!isWithin(time, span)) {
      notice.value = OUTSIDE_RECORDING
      return
    }
    notice.value = ''
    waitsForMore = false
    const offset = Math.max(0, Math.floor(time - span.start!))
    currentTime.value = offset
    state.value = 'paused'
    const shown = player.value
    tryTo(() => shown?.pause())
    tryTo(() => shown?.goto(offset, false))
  }

  function watchProgress(): void {
    const shown = player.value
    if (!shown) return
    if (state.value !== 'playing' || currentTime.value > progress.position + STEP) {
      noteProgress(currentTime.value)
      return
    }
    const rest = shown.getMetaData().totalTime - currentTime.value
    if (rest <= END_MARGIN || Date.now() - progress.at < STALLED_AFTER) return
    const next = Math.floor(currentTime.value + NUDGE)
    playFrom(shown, next)
    noteProgress(next)
  }
  const watchdog = useIntervalFn(watchProgress, LOOK_EVERY, { immediate: false })
  watch(player, (shown) => (shown ? watchdog.resume() : watchdog.pause()))

  // On its way while the events are.
  void loadPlayer()

  let takeOffStyle: (() => void) | null = null
  watch(
    [container, path, events],
    ([target, , given]) => {
      if (!target) {
        generation += 1
        tearDown()
        takeOffStyle?.()
        takeOffStyle = null
        return
      }
      takeOffStyle ??= wearPlayerStyle()
      if (!player.value || !feed(player.value, given)) void build()
    },
    { flush: 'post', immediate: true },
  )
  useResizeObserver(container, () => {
    const target = container.value
    // A hidden one has no size: it is fitted when it comes back.
    if (!player.value || !target?.clientWidth) return
    player.value.$set(sizeOf(target))
    player.value.triggerResize()
  })
  onScopeDispose(() => {
    generation += 1
    tearDown()
    takeOffStyle?.()
  })

  return {
    player,
    currentTime,
    state,
    status,
    code,
    notice,
    retry: build,
    /** Shows a moment, now or once there is a player. */
    show(time: number): void {
      if (player.value) seek(time)
      else pendingSeek = time
    },
  }
}
