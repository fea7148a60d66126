import { useMediaQuery, useStorage } from '@vueuse/core'
import { computed, inject, type InjectionKey, provide, ref } from 'vue'

function createSidebar(startsOpen: boolean) {
  const isMobile = useMediaQuery('(width < 48rem)')
  const isOpen = useStorage('sidebar-open', startsOpen, undefined, { writeDefaults: false })
  const openMobile = ref(false)
  const state = computed(() => (isOpen.value ? 'expanded' : 'collapsed'))

  const setOpen = (open: boolean) => void (isOpen.value = open)
  const setOpenMobile = (open: boolean) => void (openMobile.value = open)

  return {
    /** On a wide screen; a narrow one shows the sidebar as a sheet over the page. */
    state,
    isMobile,
    openMobile,
    /** Only its icons are to be seen. */
    isRail: computed(() => !isMobile.value && !isOpen.value),
    setOpen,
    setOpenMobile,
    toggle: () => (isMobile.value ? setOpenMobile(!openMobile.value) : setOpen(!isOpen.value)),
  }
}

const key: InjectionKey<ReturnType<typeof createSidebar>> = Symbol('sidebar')

/** `startsOpen` holds until the user has moved it. */
export function provideSidebar(startsOpen = true) {
  const sidebar = createSidebar(startsOpen)
  provide(key, sidebar)
  return sidebar
}

/** The sidebar of the SidebarProvider around the component. */
export function useSidebar() {
  const sidebar = inject(key)
  if (!sidebar) throw new Error('A sidebar part stands outside SidebarProvider')
  return sidebar
}
