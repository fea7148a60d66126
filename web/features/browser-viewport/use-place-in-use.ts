import { nextTick, type Ref, watch } from 'vue'
import type { PageFrameMeta, PageStreamState, PlaceInUse } from '@/web/model/browsers/page-stream'
import type { usePictureSize } from './use-picture-size'

interface PlaceParts {
  size: ReturnType<typeof usePictureSize>
  surface: Readonly<Ref<HTMLElement | null>>
  frame: Readonly<Ref<PageFrameMeta | null>>
  page: Readonly<Ref<PageStreamState | null>>
}

/** Beside what is looked at, in pixels of the screen. */
const MARGIN = 12
/** A field stands so far down: what it is called above it, the keyboard below. */
const FIELD_AT = 0.3
/** Text in a smaller part of its own size can't be read. */
const READABLE = 0.5

/** Where there is no room for a whole page, it begins with the form and goes on with the field in use. */
export function usePlaceInUse({ size, surface, frame, page }: PlaceParts): void {
  /** The pages that were enlarged for their form, and for a field of a form that is too wide to read. */
  const enlarged: { form?: string; field?: string } = {}

  async function enlarge({ width, isField }: PlaceInUse): Promise<void> {
    const room = surface.value?.clientWidth ?? 0
    const shown = (size.display.value?.width ?? 0) / size.zoom.value
    const most = isField ? (frame.value?.width ?? 0) / shown : Infinity
    if (shown > 0 && width > 0) {
      size.setZoom(Math.min(most, (room - 2 * MARGIN) / (width * shown)))
    }
    await nextTick()
  }
  const isReadable = () =>
    (size.display.value?.width ?? 0) >= READABLE * (frame.value?.width ?? Infinity)

  function show(place: PlaceInUse): void {
    const [view, picture] = [surface.value, size.display.value]
    if (!view || !picture) return
    const left = place.x * picture.width
    const top = place.y * picture.height
    const isInView =
      left >= view.scrollLeft &&
      top >= view.scrollTop &&
      left + Math.min(place.width * picture.width, view.clientWidth) <=
        view.scrollLeft + view.clientWidth &&
      top + place.height * picture.height <= view.scrollTop + view.clientHeight
    if (isInView) return
    const above = place.isField ? view.clientHeight * FIELD_AT : 4 * MARGIN
    view.scrollTo({ left: left - MARGIN, top: top - above })
  }

  watch(
    [() => page.value?.place, () => frame.value?.pageToken, size.roomHeight],
    async ([place, token]) => {
      if (!place || !size.isNarrow.value || page.value?.pageToken !== token) return
      // Once for each page: after that its user may want it otherwise.
      const kind = place.isField ? 'field' : 'form'
      if (enlarged[kind] !== token && !(place.isField && isReadable())) {
        enlarged[kind] = token
        await enlarge(place)
      }
      show(place)
    },
    { flush: 'post' },
  )
}
