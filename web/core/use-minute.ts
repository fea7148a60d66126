import { createSharedComposable, useNow } from '@vueuse/core'

/** The time for "5 分钟前": one clock for all rows. */
export const useMinute = createSharedComposable(() => useNow({ interval: 60_000 }))
