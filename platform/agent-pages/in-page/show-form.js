/** In the world of whoever reads the page for its agent: answers what stands there when the guard asks. */
export default function showForm(channel) {
  return (look) => {
    if (self !== top) return
    addEventListener(`${channel} look`, () => {
      dispatchEvent(new CustomEvent(`${channel} seen`, { detail: JSON.stringify(look()) }))
    })
  }
}
