/** Covers what pictures of a page would show of secrets, as long as one of them is being taken. */
export default function coverSecrets(everyElement, isSecret) {
  let pictures = 0
  let covered = []

  function restyle(element, name, value) {
    const { style } = element
    covered.push([element, name, style.getPropertyValue(name), style.getPropertyPriority(name)])
    style.setProperty(name, value, 'important')
  }

  function restore() {
    for (const [element, ...old] of covered) element.style.setProperty(...old)
    covered = []
  }

  return {
    cover(texts) {
      pictures += 1
      // What is covered already would pass for the page's own look.
      restore()
      for (const element of everyElement()) {
        if (element.matches('input, textarea') && isSecret(element)) {
          restyle(element, '-webkit-text-security', 'disc')
        }
        const own = [...element.childNodes].filter(({ nodeType }) => nodeType === Node.TEXT_NODE)
        const isTold = own.some(({ data }) => texts.some((text) => data.includes(text)))
        if (isTold) restyle(element, 'visibility', 'hidden')
      }
    },
    uncover() {
      pictures = Math.max(0, pictures - 1)
      if (pictures === 0) restore()
    },
  }
}
