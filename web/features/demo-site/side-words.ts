import { useMediaQuery } from '@vueuse/core'

/** The conversation stands beside the browser; where there is no room for that, above it. */
export function useSideWords() {
  const isBeside = useMediaQuery('(width >= 64rem)')
  return (text: string): string =>
    isBeside.value ? text : text.replace('左侧', '上方').replace('右侧', '下方')
}
