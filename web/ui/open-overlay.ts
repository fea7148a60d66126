const overlays = [
  '[role="dialog"][data-state="open"]',
  '[role="alertdialog"]',
  '[data-reka-popper-content-wrapper]',
].join()

export const isDrawn = (element: Element) => element.getClientRects().length > 0

/** A tooltip covers nothing that anybody works on. */
const isTooltip = (element: Element) => element.querySelector('[role="tooltip"]') !== null

/** Whether a dialog, a menu or the like lies over the page. */
export const hasOpenOverlay = (): boolean =>
  [...document.querySelectorAll(overlays)].some((one) => isDrawn(one) && !isTooltip(one))
