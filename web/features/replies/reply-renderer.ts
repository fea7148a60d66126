import type { Component } from 'vue'

let loaded: Component | null = null

export const loadedRenderer = (): Component | null => loaded

/** The Markdown renderer, fetched with the first reply; null when it cannot be had now. */
export async function loadRenderer(): Promise<Component | null> {
  try {
    loaded ??= (await import('./MessageResponse.vue')).default
  } catch {
    return null
  }
  return loaded
}
