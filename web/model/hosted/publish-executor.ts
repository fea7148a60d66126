import { z } from 'zod'
import { PositiveInt, UuidText } from '@/web/model/field-types'

// An executor is an outside publishing service that runs browsers with signed-in accounts.

const PlatformId = z
  .string()
  .trim()
  .regex(/^[a-z0-9][a-z0-9-]{0,39}$/, '平台 id 只能是小写字母、数字和 -')
const BrowserProfileId = z
  .string()
  .trim()
  .regex(/^[\w-]{0,40}$/, '浏览器环境 id 只能是字母、数字、- 和 _')
const Name = z.string().trim().min(1).max(40)
const Note = z.string().trim().max(200).nullish()

/** The address that the service's client hands out. `host` is the service's own, a setting. */
const executorAddress = (host: string) => {
  const address = `https://${host}/mcp`
  return z
    .string()
    .trim()
    .max(2000)
    .refine(
      (text) => text.startsWith(address) && /^(\?[^\s#]*)?$/.test(text.slice(address.length)),
      `请粘贴发布客户端「接入 AI → 改用 MCP」里生成的地址，形如 ${address}?…`,
    )
}

export const publishExecutorCreate = (host: string) =>
  z.object({ name: Name, url: executorAddress(host), note: Note })
export type PublishExecutorCreate = z.infer<ReturnType<typeof publishExecutorCreate>>

export const publishExecutorAddress = (host: string) => z.object({ url: executorAddress(host) })
export type PublishExecutorAddress = z.infer<ReturnType<typeof publishExecutorAddress>>

export const PublishExecutorUpdate = z.strictObject({
  name: Name.optional(),
  deviceId: z.string().trim().min(1).max(100).nullish(),
  enabled: z.boolean().optional(),
  note: Note,
})
export type PublishExecutorUpdate = z.infer<typeof PublishExecutorUpdate>

export const PublishAccountBind = z.object({
  executorId: PositiveInt,
  deviceId: UuidText,
  platform: PlatformId,
  platformName: Name,
  profile: BrowserProfileId,
  profileName: z.string().trim().max(40).nullish(),
  note: Note,
})
export type PublishAccountBind = z.infer<typeof PublishAccountBind>

export const PublishAccountUpdate = z.object({ enabled: z.boolean().optional(), note: Note })
export type PublishAccountUpdate = z.infer<typeof PublishAccountUpdate>
