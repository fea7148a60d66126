/** Scrolling asked for in code does not follow the style sheet: it must ask for itself. */
export const gentleScroll = (): ScrollBehavior =>
  window.matchMedia('(prefers-reduced-motion: reduce)').matches ? 'instant' : 'smooth'
