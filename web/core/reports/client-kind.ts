import { findChatBridge, findWorkbenchBridge } from '@/web/core/desktop-client'

export interface ClientKind {
  client: 'desktop' | 'web'
  platform: 'win32' | 'darwin' | 'android' | 'ios' | 'linux' | 'unknown'
  clientVersion?: string
}

export interface ClientEnvironment {
  href: string
  /** The browser's own word for the system it runs on. */
  platform: string
  desktopVersion?: string
  /** The desktop client's chat bridge is there. */
  nativeChat: boolean
}

const PLATFORMS: [RegExp, ClientKind['platform']][] = [
  [/^win/i, 'win32'],
  [/mac|darwin/i, 'darwin'],
  [/android/i, 'android'],
  [/iphone|ipad|ios/i, 'ios'],
  [/linux/i, 'linux'],
]

export function detectClientKind(environment: ClientEnvironment): ClientKind {
  const { href, platform, desktopVersion, nativeChat } = environment
  const isDesktop = Boolean(desktopVersion) || nativeChat || href.startsWith('vandu:')
  return {
    client: isDesktop ? 'desktop' : 'web',
    platform: PLATFORMS.find(([pattern]) => pattern.test(platform))?.[1] ?? 'unknown',
    ...(isDesktop && desktopVersion && { clientVersion: desktopVersion }),
  }
}

export function clientEnvironment(): ClientEnvironment {
  const chat = findChatBridge()
  // The older word calls an Android phone "Linux".
  const { userAgentData } = navigator as { userAgentData?: { platform?: string } }
  return {
    href: location.href,
    platform: userAgentData?.platform || navigator.platform,
    desktopVersion: findWorkbenchBridge()?.version ?? chat?.version,
    nativeChat: chat !== undefined,
  }
}

/** The workbench view of the desktop client, which is no visit of the public site. */
export const isDesktopWorkbench = (): boolean => findWorkbenchBridge() !== undefined
