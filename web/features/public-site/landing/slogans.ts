import type { LocationQueryValue } from 'vue-router'
import { landingVariants } from '@/web/core/site/landing-variant'

const { heroTitle, heroAccent } = landingVariants['brand-v1'].slots

export const heroSlogans = [
  { id: '1', lead: heroTitle.default, bridge: '帮你', accent: '批量自动网申' },
  { id: '2', lead: '网申不用逐个填，', bridge: '', accent: '批量交给AI' },
  { id: '3', lead: '告别逐页填表，', bridge: '', accent: '开启批量网申' },
] as const

type Asked = LocationQueryValue | LocationQueryValue[] | undefined

/** The heading's two lines: a landing rule's texts, else the slogan that the address asks for. */
export function heroHeading({ title, accent }: { title?: string; accent?: string }, asked: Asked) {
  if (title || accent) {
    return { lead: title ?? heroTitle.default, bridge: '', accent: accent ?? heroAccent.default }
  }
  return heroSlogans.find(({ id }) => id === asked) ?? heroSlogans[0]
}
