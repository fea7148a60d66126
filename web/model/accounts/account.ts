import { z } from 'zod'
import { phonePattern } from './phone'

const isControlCharacter = (character: string) => character < ' ' || character === '\u007F'

export const NicknameEdit = z.strictObject({
  nickName: z
    .string()
    .trim()
    .min(1, '请输入昵称')
    .max(20, '昵称最多 20 个字符')
    .refine((name) => !name.split('').some(isControlCharacter), '昵称不能包含换行或控制字符'),
})
export type NicknameEdit = z.infer<typeof NicknameEdit>

/** Whoever deletes an account names its phone or, without one, types the words. */
export const AccountDeletion = z
  .strictObject({
    phone: z.string().trim().regex(phonePattern, '请输入本人手机号').optional(),
    confirmation: z.literal('确认注销').optional(),
  })
  .refine(
    ({ phone, confirmation }) => (phone === undefined) !== (confirmation === undefined),
    '请确认要注销的账户',
  )
export type AccountDeletion = z.infer<typeof AccountDeletion>
