import { z } from 'zod'
import { readJson } from '@/web/model/read-json'
import { call, readRecord, say, type ScriptReply, type TurnView } from './chat-request'

const Overview = z.object({
  profiles: z.array(
    z.object({
      name: z.string(),
      completenessScore: z.number().nullish(),
      missing: z.array(z.string()).default([]),
    }),
  ),
  positions: z.number(),
})

export function reviewProfiles({ steps: [read] }: TurnView): ScriptReply {
  if (!read) return call('get_career_overview')
  const known = Overview.safeParse(readJson(read.result)).data
  if (!known) return say(`暂时读不到档案：${read.result}`)
  const lines = known.profiles.map(({ name, completenessScore, missing }) => {
    const open = missing.length > 0 ? `，还缺${missing.join('、')}` : '，主要内容齐全'
    return `- ${name}（完整度 ${completenessScore ?? 0}%${open}）`
  })
  return say(
    `你有 ${known.profiles.length} 份档案，求职进度里有 ${known.positions} 个岗位：\n\n${lines.join('\n')}\n\n可以在[档案中心](/dashboard/profile)修改。`,
  )
}

/** What people call single facts of a profile. */
const fields: [RegExp, string][] = [
  [/手机|电话/, 'phone_number'],
  [/邮箱|邮件/, 'email'],
  [/微信/, 'wechat'],
  [/(现居|居住|所在)/, 'current_residence'],
  [/籍贯/, 'hometown'],
  [/姓名|名字/, 'name'],
]

export function correctProfile({ userText, steps: [edited] }: TurnView): ScriptReply {
  const [, what = '', value = ''] =
    /(.+?)(?:改成|改为|更新为)\s*([^，。！\s]+)/.exec(userText) ?? []
  const field = fields.find(([pattern]) => pattern.test(what))?.[1]
  if (!field || !value) {
    return say(
      '可以改姓名、手机号、邮箱、微信、现居城市和籍贯，例如「把邮箱改成 lin@example.com」。',
    )
  }
  if (!edited) return call('edit_profile', { changes: { [`basic_info.${field}`]: value } })
  return readRecord(edited.result).changed
    ? say(`已更新当前档案：${what.replace(/^(请|帮我|把|将|我的)+/, '')}改为 ${value}。`)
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
