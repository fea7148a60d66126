/** What a page says and offers to somebody who wants to apply. */
export default function readPage() {
  const MOST_LETTERS = 60_000
  const LONGEST_NAME = 200
  const nameOf = (text) => String(text).slice(0, LONGEST_NAME)
  const isShown = (element) => element.getClientRects().length > 0

  /** Smaller ones hold advertisements and counters. */
  const LEAST_ROOM = 200
  /** Pages of other sites within this one, which can only be read by themselves. */
  const strangers = []
  /** Old sites are put together from several, each with a part of what there is to read. */
  function documentsIn(page) {
    const frames = [...page.querySelectorAll('frame, iframe')].filter(isShown)
    for (const { contentDocument, src, clientWidth, clientHeight } of frames) {
      const isLarge = Math.min(clientWidth, clientHeight) >= LEAST_ROOM
      if (!contentDocument && isLarge && /^https?:/.test(src)) strangers.push(src)
    }
    return [
      page,
      ...frames.flatMap((one) => (one.contentDocument ? documentsIn(one.contentDocument) : [])),
    ]
  }
  const pages = documentsIn(document)
  const find = (selector) => pages.flatMap((page) => [...page.querySelectorAll(selector)])
  const all = (selector) => find(selector).filter(isShown)
  const linesOf = (elements) => elements.map(({ innerText = '' }) => nameOf(innerText.trim()))

  /** Many a way in is a picture. */
  const picturesOf = (element) =>
    [element, ...element.querySelectorAll('img')].flatMap((one) => [one.alt, one.title])
  const captionOf = (element) =>
    [element.value, element.innerText, element.ariaLabel, ...picturesOf(element)]
      .map((text) => String(text ?? '').trim())
      .find(Boolean) ?? ''
  /** Many buttons are none to a program: who looks for one sees a short text under a hand. */
  function findPressed() {
    const short = find('div, span, b, p, td, li').filter(
      ({ childElementCount, textContent }) =>
        childElementCount === 0 && /^.{2,12}$/u.test(textContent.trim()),
    )
    return short.filter(
      (element) => isShown(element) && getComputedStyle(element).cursor === 'pointer',
    )
  }

  /** What a page is about stands there in the largest letters, whatever it is made of. */
  function findLargest() {
    const found = find('h1, h2, h3, div, span, p, b, strong, td, dt')
      .filter((element) => !element.closest('nav, header, footer, a, button'))
      .map((element) => {
        const own = [...element.childNodes].filter(({ nodeType }) => nodeType === 3)
        const text = own.map(({ nodeValue }) => nodeValue?.trim()).join('')
        return { element, text }
      })
      .filter(({ element, text }) => /^.{2,40}$/u.test(text) && isShown(element))
    const sized = found.map(({ element, text }) => ({
      text,
      size: Number.parseFloat(getComputedStyle(element).fontSize),
    }))
    const sizes = sized
      .flatMap(({ text, size }) => [...text].map(() => size))
      .toSorted((one, other) => one - other)
    const usual = sizes[Math.floor(sizes.length / 2)] ?? 0
    return sized
      .filter(({ size }) => size > usual * 1.1)
      .toSorted((a, b) => b.size - a.size)
      .slice(0, 8)
      .map(({ text }) => text)
  }

  /** Many sites describe their openings to search engines. */
  function findPosting() {
    for (const { textContent } of find('[type="application/ld+json"]')) {
      try {
        const records = [JSON.parse(textContent)].flat().flatMap((one) => one['@graph'] ?? one)
        const posting = records.find((one) => one['@type'] === 'JobPosting')
        if (posting) return posting
      } catch {
        // Not written for programs after all.
      }
    }
    return {}
  }
  const [visit] = /** @type {PerformanceNavigationTiming[]} */ (
    performance.getEntriesByType('navigation')
  )
  const { title: job = '', hiringOrganization } = findPosting()

  return {
    url: location.href,
    status: visit?.responseStatus ?? 0,
    title: nameOf(document.title),
    headings: linesOf(all('h1')).filter(Boolean).slice(0, 20),
    text: pages
      .map(({ body }) => body?.innerText ?? '')
      .join('\n')
      .slice(0, MOST_LETTERS),
    posting: { job: nameOf(job), employer: nameOf(hiringOrganization?.name ?? '') },
    asksPassword: all('input[type=password]').length > 0,
    fields: all('input, select, textarea').filter(
      ({ type }) => !['hidden', 'search', 'submit', 'button', 'image', 'checkbox'].includes(type),
    ).length,
    largest: findLargest(),
    buttons: [
      ...all('button, [role=button], input[type=submit], input[type=button], input[type=image]'),
      ...all('a').filter(({ protocol }) => !/^https?:/.test(protocol)),
      ...findPressed(),
    ]
      .map(captionOf)
      .filter(Boolean)
      .slice(0, 100),
    links: [...all('a[href]'), ...find('area[href]')]
      .map((link) => ({ text: nameOf(captionOf(link)), url: link.href }))
      .filter(({ url }) => /^https?:/.test(url))
      .slice(0, 400),
    strangers,
  }
}
