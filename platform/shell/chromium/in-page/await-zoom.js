/** Settles when the page shows the pixel ratio that its new zoom gives, at the latest after 500 ms. */
export default async function awaitZoom(ratio) {
  const latest = performance.now() + 500
  while (Math.abs(devicePixelRatio / ratio - 1) > 0.001 && performance.now() < latest) {
    await new Promise((resolve) => setTimeout(resolve, 4))
  }
}
