import { expect, test } from 'vitest'
import { browserUrl } from './browser-url'

const workbench = 'https://work.example'
const badAddress = '请输入有效网址'
const badFormat = '网址格式不正确'
const refused = '只能在浏览器中打开 HTTP(S) 网站，工作台请从顶部进入'

test.each([
  [' jobs.example/a b ', 'https://jobs.example/a%20b'],
  ['HTTP://Jobs.Example', 'http://jobs.example/'],
  ['10.0.0.1:8080/x', 'https://10.0.0.1:8080/x'],
  [`a.cn/${'x'.repeat(8187)}`, `https://a.cn/${'x'.repeat(8187)}`],
])('a tab may show %.40s', (typed, address) => {
  expect(browserUrl(typed, workbench)).toBe(address)
})

test.each([
  [undefined, badAddress],
  [`a.cn${' '.repeat(8189)}`, badAddress],
  ['', badFormat],
  ['https://', badFormat],
  ['jobs.example:8080', refused],
  ['about:blank', refused],
  ['file:///etc/passwd', refused],
  ['javascript:alert(1)', refused],
  ['https://user@jobs.example', refused],
  ['https://work.example/dashboard', refused],
])('a tab never shows %.40s', (typed, text) => {
  expect(() => browserUrl(typed, workbench)).toThrow(text)
})
