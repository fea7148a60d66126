import { z } from 'zod'

/** Challenge ids, poll secrets, confirmation nonces and OAuth states. */
export const ChallengeToken = z.string().regex(/^[\w-]{32,128}$/)

export const WechatLoginStatus = z.enum(['WAITING', 'SCANNED', 'CONFIRMED', 'CONSUMED', 'EXPIRED'])
export type WechatLoginStatus = z.infer<typeof WechatLoginStatus>

/** Asks for a code that another device scans, not for a login in WeChat's own browser. */
export const WechatQrRequest = z.object({ desktop: z.literal(true) })

/** A QR code to scan, for a login or for binding WeChat to the signed-in account. */
export const WechatLoginChallenge = z.object({
  id: ChallengeToken,
  pollSecret: ChallengeToken,
  /** Address of the QR image. */
  qrUrl: z.url(),
  expiresAt: z.string(),
})
export type WechatLoginChallenge = z.infer<typeof WechatLoginChallenge>

/** A login inside WeChat's own browser. */
export const WechatWebLoginChallenge = z.object({
  id: ChallengeToken,
  pollSecret: ChallengeToken,
  authorizationUrl: z.url(),
  expiresAt: z.string(),
})
export type WechatWebLoginChallenge = z.infer<typeof WechatWebLoginChallenge>

export const WechatPollRequest = z.object({ id: ChallengeToken, pollSecret: ChallengeToken })
export type WechatPollRequest = z.infer<typeof WechatPollRequest>

export const WechatStatusReply = z.object({
  status: WechatLoginStatus,
  proof: z.string().optional(),
  requiresPhone: z.boolean().optional(),
  /** Replaces the expiry that the page holds. */
  expiresAt: z.string().optional(),
})
export type WechatStatusReply = z.infer<typeof WechatStatusReply>

export const WechatConsumeResult = z.discriminatedUnion('requiresPhone', [
  z.object({ requiresPhone: z.literal(false), token: z.string().min(1) }),
  z.object({ requiresPhone: z.literal(true), proof: z.string().min(1) }),
])
export type WechatConsumeResult = z.infer<typeof WechatConsumeResult>

const OauthCode = z.string().min(1).max(256)

export const WechatIdentifyRequest = z.object({
  id: ChallengeToken,
  nonce: ChallengeToken,
  code: OauthCode,
})
export type WechatIdentifyRequest = z.infer<typeof WechatIdentifyRequest>

export const WechatIdentity = z.object({
  proof: z.string(),
  /** This WeChat user already has an account. */
  bound: z.boolean(),
  /** The account that a binding challenge binds to. */
  bindingUid: z.number().int().optional(),
  expiresAt: z.string().optional(),
})
export type WechatIdentity = z.infer<typeof WechatIdentity>

export const WechatProofRequest = z.object({ proof: z.string().min(1).max(2048) })
export type WechatProofRequest = z.infer<typeof WechatProofRequest>

export const WechatWebLoginFinish = WechatPollRequest.extend({
  code: OauthCode,
  state: ChallengeToken,
})
export type WechatWebLoginFinish = z.infer<typeof WechatWebLoginFinish>

export const WechatConfig = z.object({
  enabled: z.boolean(),
  /** A local simulation replaces WeChat: nothing is sent to WeChat and no SMS goes out. */
  simulation: z.boolean(),
  appId: z.string(),
  /** Where WeChat sends the user back to. */
  webOrigin: z.string(),
})
export type WechatConfig = z.infer<typeof WechatConfig>

export const WechatBindingState = z.object({
  bound: z.boolean(),
  /** The user follows the official account. */
  subscribed: z.boolean(),
  notifications: z.boolean(),
})
export type WechatBindingState = z.infer<typeof WechatBindingState>

export const WechatNotificationPreference = z.object({ enabled: z.boolean() })

export const WechatNotificationAvailability = z.object({
  available: z.boolean(),
  kinds: z.array(z.string()).default([]),
})
export type WechatNotificationAvailability = z.infer<typeof WechatNotificationAvailability>

export const WechatLinkRequest = z.object({ id: z.string().min(1).max(256) })
export const WechatLink = z.object({ url: z.url() })
