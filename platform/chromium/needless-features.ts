const NEEDLESS = [
  'Translate',
  // What an address bar would suggest: two pages of the browser's own, with a process, for each profile.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
]

/** A process in reserve for the next page: nobody sits before the screen and waits for it. */
const NEEDLESS_UNSEEN = ['SpareRendererForSitePerProcess']

/**
 * For browsers that only tests look at: the messages to a process that draws cost more than drawing.
 * Where people's browsers open strangers' pages, that process keeps those from the browser itself.
 */
export const DRAWN_WITHIN = '--in-process-gpu'

/** Features of Chromium that the product and its tests do without. */
export const needlessFeatures = (headless: boolean): string[] => [
  ...NEEDLESS,
  ...(headless ? NEEDLESS_UNSEEN : []),
]
