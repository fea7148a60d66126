import type { AppContext } from 'vue'

let saved: AppContext | null = null

/** At start-up: dialogs mounted on demand see the application's stores, router and components. */
export function saveDialogAppContext(context: AppContext): void {
  saved = context
}

export const getDialogAppContext = (): AppContext | null => saved
