import {
  ContactItems,
  ContactList,
  HeaderFrame,
  HeaderHeadline,
  HeaderName,
} from '@/web/resume-renderer/blocks/header'
import { ProfilePicture } from '@/web/resume-renderer/blocks/picture'
import { useRender } from '@/web/resume-renderer/blocks/render-context'
import { View } from '@/web/resume-renderer/drawing/primitives'
import type { Style } from '@/web/resume-renderer/drawing/style'
import { templateManifest } from '@/web/resume-renderer/semantic/manifest'
import { oneColumnPage } from '@/web/resume-renderer/templates/shared/one-column-page'
import {
  centered,
  commonBlockStyles,
  contactItem,
  contactRow,
  headerName,
  pageMargins,
  underlinedHeading,
} from '@/web/resume-renderer/templates/shared/styles'
import type { ResumeTemplate } from '@/web/resume-renderer/templates/template'

/** Everything is centred: header and section titles. */
export const kakuna: ResumeTemplate = {
  manifest: templateManifest('kakuna'),
  blockStyles: (render) => ({
    ...commonBlockStyles(render),
    sectionHeading: { ...underlinedHeading(render), textAlign: 'center' },
  }),
  pageStyle: pageMargins,
  Page: oneColumnPage(Header),
}

function Header() {
  const render = useRender()
  const { spacing } = render
  const line: Style = { ...centered, width: '100%' }
  return (
    <HeaderFrame style={{ ...line, rowGap: spacing.gapY(0.5) }}>
      <ProfilePicture />
      <View style={{ ...line, rowGap: spacing.gapY(0.5) }}>
        <View style={{ ...line, rowGap: spacing.gapY(0.35) }}>
          <HeaderName style={{ ...headerName(render), ...line }} />
          <HeaderHeadline style={line} />
        </View>
        <ContactList
          style={{ ...contactRow(render, 0.75), justifyContent: 'center', width: '100%' }}
        >
          <ContactItems item={contactItem(render)} />
        </ContactList>
      </View>
    </HeaderFrame>
  )
}
