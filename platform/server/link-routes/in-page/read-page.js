/** What a page says and offers to somebody who wants to apply. */
export default function readPage() {
  const MOST_LETTERS = 60_000
  const LONGEST_NAME = 200
  const nameOf = (text) => String(text).slice(0, LONGEST_NAME)
  const isShown = (element) => element.getClientRects().length > 0
  const all = (selector) => [...document.querySelectorAll(selector)].filter(isShown)
  const linesOf = (elements) => elements.map(({ innerText = '' }) => nameOf(innerText.trim()))

  /** Many sites describe their openings to search engines. */
  function findPosting() {
    for (const { textContent } of document.querySelectorAll('[type="application/ld+json"]')) {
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
  const { title: job = '', hiringOrganization } = findPosting()

  return {
    url: location.href,
    status: performance.getEntriesByType('navigation')[0]?.responseStatus ?? 0,
    title: nameOf(document.title),
    headings: linesOf(all('h1')).filter(Boolean).slice(0, 20),
    text: document.body?.innerText.slice(0, MOST_LETTERS) ?? '',
    posting: { job: nameOf(job), employer: nameOf(hiringOrganization?.name ?? '') },
    asksPassword: all('input[type=password]').length > 0,
    fields: all('input, select, textarea').filter(
      ({ type }) => !['hidden', 'search', 'submit', 'button', 'checkbox'].includes(type),
    ).length,
    buttons: linesOf(all('button, [role=button], input[type=submit]')).slice(0, 100),
    links: all('a[href]')
      .map(({ innerText, href }) => ({ text: nameOf(innerText.trim()), url: href }))
      .filter(({ url }) => /^https?:/.test(url))
      .slice(0, 400),
  }
}
