import { expect, test } from 'vitest'
import { PageHistory } from './page-history'

const BEGINNING = 'about:blank#mark'

/** `arrives` tells how many looks the browser takes to know of the first pages. */
function openHistory(first: string[] = [], arrives = 0) {
  let urls = [BEGINNING]
  let looks = 0
  const send = async (method: string) => {
    if (method === 'Page.resetNavigationHistory') urls = urls.slice(-1)
    else if (++looks === arrives) urls.push(...first)
    return { currentIndex: urls.length - 1, entries: urls.map((url, id) => ({ id, url })) }
  }
  const history = new PageHistory(async () => ({ send }))
  return { history, urls: () => urls, visit: (url: string) => void urls.push(url) }
}

test('the blank page that a frame began with is no place to go back to, however early it is asked', async () => {
  const { history, visit, urls } = openHistory()
  const seen = []
  for (const url of ['https://a.example/', 'https://a.example/next']) {
    await history.read()
    visit(url)
    await history.read()
    seen.push([history.canGoBack, await history.find(-1)])
  }
  expect(seen).toEqual([
    [false, undefined],
    [true, 0],
  ])
  expect(urls()).not.toContain(BEGINNING)
})

test('a page that has moved on before it was looked at can go back to where it was', async () => {
  const { history, visit } = openHistory(['https://a.example/', 'https://a.example/step'], 3)
  await history.begin()
  expect([history.canGoBack, await history.find(-1)]).toEqual([true, 1])
  visit('https://a.example/last')
  await history.read()
  expect([history.canGoBack, await history.find(-1)]).toEqual([true, 2])
})
