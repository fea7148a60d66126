import pageRecorder from './page-recorder.js'

/** Records a document of its own, and leaves `vanduRecorder` there. */
export default function recordPage(settings, send) {
  if (window.vanduRecorder) return
  // Frames of the same site are recorded by the page around them.
  if (window !== window.top) return
  // Chromium's own page about a site that cannot be reached never comes to an end of it.
  if (location.protocol.startsWith('http')) window.vanduRecorder = pageRecorder(settings, send)
  // The first page of a window that another has opened may come without a new run of this.
  else if (opener) addEventListener('load', () => recordPage(settings, send))
}
