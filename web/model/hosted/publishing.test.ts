import { expect, test } from 'vitest'
import type { z } from 'zod'
import { ContentDraftUpdate } from './content-draft'
import { PublishAccountBind, publishExecutorAddress } from './publish-executor'
import { PublishPostCreate, PublishPostOutcome } from './publish-post'

const Address = publishExecutorAddress('mcp.example.cn')
const addressRule =
  '请粘贴发布客户端「接入 AI → 改用 MCP」里生成的地址，形如 https://mcp.example.cn/mcp?…'
const Options = PublishPostCreate.pick({ options: true })
const Place = PublishAccountBind.pick({ platform: true, profile: true })
const outcomeRule = '填发布链接，或者标成没发出，二选一'

test.each<[value: unknown, z.ZodType, string?]>([
  [{ status: 'archived' }, ContentDraftUpdate],
  [{ publishedUrl: null }, ContentDraftUpdate],
  [{ title: undefined }, ContentDraftUpdate, '没有要改的字段'],
  [{ publishedUrl: 'ftp://example.cn/a' }, ContentDraftUpdate, '只能是 http(s) 链接'],
  [{ publishedUrl: ' HTTPS://example.cn/a ' }, PublishPostOutcome],
  [{ notPublished: true }, PublishPostOutcome],
  [{}, PublishPostOutcome, outcomeRule],
  [{ publishedUrl: 'https://example.cn', notPublished: true }, PublishPostOutcome, outcomeRule],
  [{ url: 'https://mcp.example.cn/mcp' }, Address],
  [{ url: ' https://mcp.example.cn/mcp?key=a1 ' }, Address],
  [{ url: 'https://mcp.example.cn/mcp2' }, Address, addressRule],
  [{ url: 'https://mcp.example.cn.evil.cn/mcp' }, Address, addressRule],
  [{ url: 'https://mcp.example.cn/mcp?a#b' }, Address, addressRule],
  [{ options: { tags: '校招' } }, Options],
  [{ options: { Tags: '校招' } }, Options, '内容不正确'],
  [{ platform: 'zhihu', profile: '' }, Place],
  [{ platform: '-zhihu', profile: '' }, Place, '平台 id 只能是小写字母、数字和 -'],
])('%j', (value, schema, message) => {
  const messages = schema.safeParse(value).error?.issues.map((issue) => issue.message)
  expect(messages).toEqual(message && [message])
})
