import { createContext, type ReactNode, useContext } from 'react'
import type { Placement, TemplateManifest } from '@/web/resume-renderer/semantic/manifest'
import type { SemanticNodeKey } from '@/web/resume-renderer/semantic/node'
import type { BlockStyles } from './base-styles'

interface TemplateContextValue {
  manifest: TemplateManifest
  styles: Record<Placement, BlockStyles>
  pageNodeKey: SemanticNodeKey
}

const Template = createContext<TemplateContextValue | null>(null)
const CurrentPlacement = createContext<Placement>('main')

export function TemplateProvider({
  children,
  ...value
}: TemplateContextValue & { children: ReactNode }) {
  return <Template value={value}>{children}</Template>
}

/** Whether the blocks stand in the main column or in the sidebar. */
export function PlacementProvider({
  placement,
  children,
}: {
  placement: Placement
  children: ReactNode
}) {
  return <CurrentPlacement value={placement}>{children}</CurrentPlacement>
}

export function useTemplateContext(): TemplateContextValue {
  const template = useContext(Template)
  if (!template) {
    throw new Error('useTemplateContext must be called inside a <TemplateProvider>.')
  }
  return template
}

export const useTemplateStyles = (): BlockStyles =>
  useTemplateContext().styles[useContext(CurrentPlacement)]

export const usePageNodeKey = (): SemanticNodeKey => useTemplateContext().pageNodeKey
