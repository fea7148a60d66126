import {
  computed,
  hasInjectionContext,
  inject,
  type InjectionKey,
  provide,
  type Ref,
  ref,
  shallowRef,
  watch,
} from 'vue'
import { z } from 'zod'
import { findChatBridge, findWorkbenchBridge } from '@/web/core/desktop-client'
import { guardedStorage } from '@/web/core/guarded-storage'
import { useUserStore } from '@/web/core/session/user-store'
import { changedFields } from '@/web/model/changed-fields'
import { toast } from '@/web/ui/toast'

const WEEK = 7 * 24 * 60 * 60 * 1000

const Draft = z.object({ changes: z.record(z.string(), z.unknown()) })

/**
 * Drafts stay in their tab: two tabs that write the same are two texts. The desktop client has one
 * window, whose texts outlive it.
 */
const area = () => (findWorkbenchBridge() || findChatBridge() ? localStorage : sessionStorage)
const placeOf = (name: string) => guardedStorage(`draft:${name}`, Draft, { area, life: WEEK })

const isAlike = (a: unknown, b: unknown) =>
  typeof a === typeof b && Array.isArray(a) === Array.isArray(b)

type Owner = () => number | null
const ownerKey: InjectionKey<Owner> = Symbol('owner of drafts')

/** For a page that hears from the desktop client who is signed in: all drafts within it are theirs. */
export const provideDraftOwner = (owner: Owner) => provide(ownerKey, owner)

function signedInUser(): Owner {
  const user = useUserStore()
  return () => user.userInfo?.uid ?? null
}

const knownOwner = () =>
  hasInjectionContext() ? inject(ownerKey, signedInUser, true) : signedInUser()

/** Reads and writes drafts as their owner, who alone gets them back. Who is unknown has none. */
export function useDrafts(owner = knownOwner()) {
  return {
    owner,
    /** `fresh` with what was changed in it before; null where nothing was. */
    find<Fields extends object>(name: string, fresh: Fields): Fields | null {
      const changes = owner() === null ? {} : (placeOf(name).read(owner())?.changes ?? {})
      const freshFields = Object.entries(fresh)
      const kept = freshFields.filter(
        ([key, value]) => key in changes && isAlike(value, changes[key]),
      )
      if (kept.length === 0) return null
      return { ...fresh, ...Object.fromEntries(kept.map(([key]) => [key, changes[key]])) }
    },
    keep<Fields extends object>(name: string, fresh: Fields, fields: Fields): void {
      if (owner() === null) return
      const changes = changedFields(fresh, fields)
      if (Object.keys(changes).length === 0) placeOf(name).clear()
      else placeOf(name).write({ changes }, owner())
    },
    drop: (name: string): void => placeOf(name).clear(),
  }
}

/**
 * A form whose fields outlive the page: whoever comes back after a reload or an expired login finds
 * what they had typed. `open` fills it, `drop` ends it when it was saved or given up; `isChanged` in
 * between tells whether something would be lost, typed just now or brought back.
 */
export function useFormDraft<Fields extends object>(
  fields: Ref<Fields | undefined>,
  drafts = useDrafts(),
) {
  const held = shallowRef<{ name: string; fresh: Fields } | null>(null)
  watch(fields, (now) => held.value && now && drafts.keep(held.value.name, held.value.fresh, now), {
    deep: true,
  })

  return {
    isChanged: computed(() => {
      const changes = held.value && fields.value && changedFields(held.value.fresh, fields.value)
      return Object.keys(changes ?? {}).length > 0
    }),
    open(name: string, fresh: Fields): void {
      const found = drafts.find(name, fresh)
      held.value = { name, fresh: structuredClone(fresh) }
      fields.value = found ?? fresh
      if (found) toast.info('已恢复上次没保存的内容')
    },
    drop(): void {
      if (held.value) drafts.drop(held.value.name)
      held.value = null
    },
  }
}

/** A text of its own for each name; an empty one leaves nothing behind. */
export function useTextDraft(name: () => string, drafts = useDrafts()): Ref<string> {
  const none = { text: '' }
  const text = ref('')
  watch(
    [name, drafts.owner],
    ([next], [before]) => {
      // Who has just signed in may have begun to write before it is known who they are.
      if (next !== before || !text.value) text.value = drafts.find(next, none)?.text ?? ''
    },
    { immediate: true, flush: 'sync' },
  )
  watch(text, (typed) => drafts.keep(name(), none, { text: typed }), { flush: 'sync' })
  return text
}
