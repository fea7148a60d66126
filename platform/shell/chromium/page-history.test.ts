import { expect, test } from 'vitest'
import { PageHistory } from './page-history'

test('the blank page that a frame began with is no place to go back to, however early it is asked', async () => {
  let urls = ['about:blank#mark']
  const send = async (method: string) => {
    if (method === 'Page.resetNavigationHistory') urls = urls.slice(-1)
    return { currentIndex: urls.length - 1, entries: urls.map((url, id) => ({ id, url })) }
  }
  const history = new PageHistory(async () => ({ send }))
  const seen = []
  for (const url of ['https://a.example/', 'https://a.example/next']) {
    await history.read()
    urls.push(url)
    await history.read()
    seen.push([history.canGoBack, await history.find(-1)])
  }
  expect(seen).toEqual([
    [false, undefined],
    [true, 0],
  ])
})
