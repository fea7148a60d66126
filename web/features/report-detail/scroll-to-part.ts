import { gentleScroll } from '@/web/ui/scroll-behaviour'

export const scrollToPart = (id: string): void =>
  document.getElementById(id)?.scrollIntoView({ block: 'start', behavior: gentleScroll() })
