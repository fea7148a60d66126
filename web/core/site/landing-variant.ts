import { getDeviceId } from '@/web/core/tracking/device-id'
import { LandingChoice } from '@/web/model/usage/landing'
import { type LandingAssignment, readLandingAssignment } from './landing-assignment'
import {
  askForLanding,
  isLandingPending,
  landingAssignmentKey,
  landingChannel,
} from './landing-question'

export interface LandingSlot {
  label: string
  default: string
  maxLength: number
  multiline?: boolean
}

/** The versions of the home page, with the texts that a landing rule may replace. */
export const landingVariants = {
  default: {
    key: 'default',
    name: '默认首页',
    description: '当前首页，文案固定',
    slots: {},
  },
  'brand-v1': {
    key: 'brand-v1',
    name: '首页改版（Branding & Message）',
    description: '与默认首页相同，首屏文案可由规则替换',
    slots: {
      heroTitle: { label: '主标题第一行', maxLength: 30, default: '选好心仪岗位，' },
      heroAccent: {
        label: '主标题第二行（品牌色）',
        maxLength: 30,
        default: '帮你批量自动网申',
      },
      heroSubtitle: {
        label: '副标题',
        maxLength: 120,
        multiline: true,
        default:
          '不用逐个打开网站，不装任何插件，岚舟AI在后台批量帮你填网申，又快又准，助你轻松海投，拿到理想Offer。',
      },
      heroCta: { label: '主按钮文字', maxLength: 16, default: '现在开始免费试用' },
    },
  },
} as const satisfies Record<
  string,
  { key: string; name: string; description: string; slots: Record<string, LandingSlot> }
>

export interface LandingState {
  assignment: LandingAssignment | null
  /** The server's answer while, and after, it was waited for. */
  pending?: Promise<LandingAssignment | null>
}

const isKnown = (variant: string | null): variant is keyof typeof landingVariants =>
  variant !== null && Object.hasOwn(landingVariants, variant)

async function askServer(parameters: Record<string, string>): Promise<LandingAssignment | null> {
  try {
    const choice = LandingChoice.parse(await askForLanding(parameters))
    return isKnown(choice.variant) ? { ...choice, channel: parameters['channel'] ?? '' } : null
  } catch {
    return null
  }
}

function storeAssignment(assignment: LandingAssignment | null): void {
  try {
    if (assignment) localStorage.setItem(landingAssignmentKey, JSON.stringify(assignment))
    else localStorage.removeItem(landingAssignmentKey)
  } catch {
    // The next visit asks again.
  }
}

function decide(channel: string, path: string, query: string): LandingState {
  if (path !== '/') return { assignment: null }
  const search = new URLSearchParams(query)
  const variant = search.get('lp_preview')
  if (isKnown(variant)) {
    const preview = { ruleId: 0, armId: '', copy: {}, channel: '', preview: true as const }
    return { assignment: { variant, ...preview } }
  }
  const rule = search.get('lp_rule') ?? ''
  const arm = search.get('lp_arm') ?? ''
  if (/^0*[1-9]\d*$/.test(rule) && /^[a-z]$/.test(arm)) {
    return { assignment: null, pending: askServer({ lp_rule: rule, lp_arm: arm }) }
  }
  return decideByChannel(landingChannel(channel))
}

function decideByChannel(channel: string): LandingState {
  try {
    const deviceId = getDeviceId()
    const stored = readLandingAssignment(localStorage.getItem(landingAssignmentKey))
    const pending = askServer({ ...(channel && { channel }), deviceId }).then((assignment) => {
      storeAssignment(assignment)
      return assignment
    })
    // The answer then only serves the next visit, as it does once the visitor sees the page.
    const isUsable = stored?.channel === channel && isKnown(stored.variant)
    if (isUsable) return { assignment: stored }
    return isLandingPending() ? { assignment: null, pending } : { assignment: null }
  } catch {
    return { assignment: null }
  }
}

let state: LandingState = { assignment: null }

/** Decided once per page load, before its first page is the home page. */
export function resolveLandingVariant(channel = ''): void {
  state = decide(channel, location.pathname, location.search)
}

export const currentLandingVariant = (): LandingState => state
