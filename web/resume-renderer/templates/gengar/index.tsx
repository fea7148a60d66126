import { templateManifest } from '@/web/resume-renderer/semantic/manifest'
import {
  tintedSidebarManifest,
  TintedSidebarPage,
  tintedSidebarPageStyle,
  tintedSidebarStyles,
} from '@/web/resume-renderer/templates/shared/tinted-sidebar'
import type { ResumeTemplate } from '@/web/resume-renderer/templates/template'

export const gengar: ResumeTemplate = {
  manifest: templateManifest('gengar', { ...tintedSidebarManifest, skillLevelAfterName: true }),
  blockStyles: tintedSidebarStyles,
  pageStyle: tintedSidebarPageStyle,
  Page: (props) => <TintedSidebarPage {...props} contactGap={0.25} />,
}
