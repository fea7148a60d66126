import { expect, test } from 'vitest'
import { computed, effectScope, nextTick, ref, shallowRef } from 'vue'
import { usePlaceInUse } from './use-place-in-use'

const field = { x: 0.6, y: 0.9, width: 0.35, height: 0.04, isField: true }

test.each([
  ['a form in two columns', 0.75, (372 - 24) / (0.35 * 1280)],
  ['a form that can be read', 0.4, (372 - 24) / (0.4 * 1280)],
])('a field in use is shown in a size that can be read: %s', async (_, formWidth, scale) => {
  const view = document.createElement('div')
  Object.defineProperty(view, 'clientWidth', { value: 372 })
  Object.defineProperty(view, 'clientHeight', { value: 500 })
  const at: ScrollToOptions[] = []
  view.scrollTo = ((options: ScrollToOptions) => at.push(options)) as never
  const zoom = ref(1)
  const page = shallowRef()
  const scope = effectScope()
  scope.run(() =>
    usePlaceInUse({
      size: {
        zoom,
        setZoom: (factor: number) => void (zoom.value = factor),
        display: computed(() => ({ width: 372 * zoom.value, height: 232 * zoom.value })),
        isNarrow: ref(true),
        roomHeight: ref(500),
      } as never,
      surface: ref(view),
      frame: ref({ pageToken: 'p', width: 1280, height: 800 }),
      page,
    }),
  )
  const use = async (place: object) => {
    page.value = { pageToken: 'p', place }
    await nextTick()
    await nextTick()
    await nextTick()
  }
  await use({ x: 0.2, y: 0.1, width: formWidth, height: 0.8, isField: false })
  await use(field)
  const shown = 372 * zoom.value
  expect(shown / 1280).toBeCloseTo(scale)
  expect(at.at(-1)?.left).toBeCloseTo(0.6 * shown - 12)
  scope.stop()
})
