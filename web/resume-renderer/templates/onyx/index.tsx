import { useRender } from '@/web/resume-renderer/blocks/render-context'
import { templateManifest } from '@/web/resume-renderer/semantic/manifest'
import { oneColumnPage } from '@/web/resume-renderer/templates/shared/one-column-page'
import {
  commonBlockStyles,
  contactItem,
  contactRow,
  headerName,
  pageMargins,
} from '@/web/resume-renderer/templates/shared/styles'
import { TemplateHeader } from '@/web/resume-renderer/templates/shared/TemplateHeader'
import type { ResumeTemplate } from '@/web/resume-renderer/templates/template'

export const onyx: ResumeTemplate = {
  manifest: templateManifest('onyx'),
  blockStyles: commonBlockStyles,
  pageStyle: pageMargins,
  Page: oneColumnPage(Header),
}

function Header() {
  const render = useRender()
  const { colors, direction, spacing } = render
  return (
    <TemplateHeader
      styles={{
        header: {
          ...direction.row,
          alignItems: 'center',
          columnGap: spacing.pictureGap(1),
          borderBottomWidth: 1,
          borderBottomColor: colors.primary,
          paddingBottom: spacing.marginY,
        },
        title: { flex: 1, rowGap: spacing.gapY(0.5) },
        identity: { ...direction.startAligned, rowGap: spacing.gapY(0.35) },
        name: headerName(render),
        contactList: contactRow(render, 0.75),
        contactItem: contactItem(render),
      }}
    />
  )
}
