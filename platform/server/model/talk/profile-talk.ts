import { z } from 'zod'
import {
  call,
  readRecord,
  say,
  type ScriptReply,
  type TurnView,
} from '@/platform/server/model/chat-request'
import { phonePattern } from '@/web/model/accounts/phone'
import { readJson } from '@/web/model/read-json'

const Overview = z.object({
  profiles: z.array(
    z.object({
      name: z.string(),
      completenessScore: z.number().nullish(),
      missing: z.array(z.string()).default([]),
    }),
  ),
})

export function reviewProfiles({ steps: [read] }: TurnView): ScriptReply {
  if (!read) return call('get_career_overview')
  const overview = Overview.safeParse(readJson(read.result)).data
  if (!overview) return say(`暂时读不到档案：${read.result}`)
  const lines = overview.profiles.map(({ name, completenessScore, missing }) => {
    const open = missing.length > 0 ? `，还缺${missing.join('、')}` : '，主要内容齐全'
    return `- ${name}（完整度 ${completenessScore ?? 0}%${open}）`
  })
  return say(
    `你有 ${overview.profiles.length} 份档案：\n\n${lines.join('\n')}\n\n可以在[档案中心](/dashboard/profile)修改，那里也能上传和导出简历。`,
  )
}

/** A number as people write it, with blanks and hyphens. */
const phoneIn = (text: string) =>
  /^\+?[\d -]+/
    .exec(text)?.[0]
    .replaceAll(/[ -]/g, '')
    .replace(/^\+?86(?=1\d{10}$)/, '')

interface Fact {
  name: string
  key: string
  /** Nothing where it can't be one. */
  read: (text: string) => string | undefined
}

const asWritten = (text: string) => text

/** What people call single facts of a profile. */
const facts: [RegExp, Fact][] = [
  [
    /手机|电话/,
    {
      name: '手机号',
      key: 'phone_number',
      read: (text) => [phoneIn(text) ?? ''].find((phone) => phonePattern.test(phone)),
    },
  ],
  [
    /邮箱|邮件/,
    { name: '邮箱', key: 'email', read: (text) => /^[^\s@]+@[^\s@]+\.\w+/.exec(text)?.[0] },
  ],
  [/微信/, { name: '微信', key: 'wechat', read: asWritten }],
  [/(现居|居住|所在)/, { name: '现居城市', key: 'current_residence', read: asWritten }],
  [/籍贯/, { name: '籍贯', key: 'hometown', read: asWritten }],
  [/姓名|名字/, { name: '姓名', key: 'name', read: asWritten }],
]

/** "手机号写错了，应该是 138…，邮箱改成 …": each fact with its new value. */
const correctionsIn = (text: string) =>
  [...text.matchAll(/(.+?)(?:改成|改为|更新为|换成|应该是)\s*([^，。；！,;\n]+)/g)].map(
    ([, what = '', value = '']) => ({
      fact: facts.find(([pattern]) => pattern.test(what))?.[1],
      value: value.trim(),
    }),
  )

export function correctProfile({ userText, steps: [edited] }: TurnView): ScriptReply {
  const changes: Record<string, string> = {}
  const told: string[] = []
  for (const { fact, value } of correctionsIn(userText)) {
    if (!fact) continue
    const read = fact.read(value)
    if (!read) return say(`「${value}」不像完整的${fact.name}，所以什么都没有改。请再发一次。`)
    changes[`basic_info.${fact.key}`] = read
    told.push(`${fact.name}改为 ${read}`)
  }
  if (told.length === 0) {
    return say(
      '可以改姓名、手机号、邮箱、微信、现居城市和籍贯，例如「把邮箱改成 lin@example.com」。',
    )
  }
  if (!edited) return call('edit_profile', { changes })
  return readRecord(edited.result).changed
    ? say(`已更新当前档案：${told.join('，')}。`)
    : say(`没有改成：${edited.result}`)
}

const EXCERPT = 400

export function readMaterial({ userText, steps: [read] }: TurnView): ScriptReply {
  const [, id] = /材料 ID (\d+)/.exec(userText) ?? []
  if (!read) return call('read_material', { materialId: Number(id) })
  const { name, text } = readRecord(read.result)
  if (typeof text !== 'string') return say(`暂时读不到这个文件：${read.result}`)
  if (!text) return say(`「${String(name)}」里没有可以读取的文字，可能是图片。请告诉我里面的内容。`)
  const excerpt = text.trim().slice(0, EXCERPT)
  return say(
    `已读到「${String(name)}」，开头是：\n\n${excerpt.replaceAll(/^/gm, '> ')}\n\n要用它更新档案，请在[简历](/dashboard/profile/resumes)里选择，逐项确认后才会改动。`,
  )
}
