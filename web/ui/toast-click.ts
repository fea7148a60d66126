/** Reka's dialogs close on a press beside them; one on a toast is not meant for them. */
export function ignoreToasts(event: CustomEvent<{ originalEvent: Event }>) {
  const { target } = event.detail.originalEvent
  if (target instanceof Element && target.closest('[data-sonner-toaster]')) event.preventDefault()
}
