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
import { templateManifest } from '@/web/resume-renderer/semantic/manifest'
import { oneColumnPage } from '@/web/resume-renderer/templates/shared/one-column-page'
import {
  commonBlockStyles,
  contactItem,
  contactRow,
  headerName,
  pageMargins,
} from '@/web/resume-renderer/templates/shared/styles'
import type { ResumeTemplate } from '@/web/resume-renderer/templates/template'

/** Contact details are parted by rules. */
export const rhyhorn: ResumeTemplate = {
  manifest: templateManifest('rhyhorn', {
    drawnAs: { 'contact-item': 'View' },
    parts: [
      {
        name: 'contact-item-content',
        owner: { kind: 'contact-item' },
        primitive: { ownerRole: 'structured-link', present: 'Link', absent: 'View' },
        at: 'start',
        take: 'all',
      },
      { token: 'contact-item-last', owner: { kind: 'contact-item', last: true } },
    ],
  }),
  blockStyles: (render) => ({
    ...commonBlockStyles(render),
    sectionHeading: {
      color: render.colors.accent,
      borderBottomWidth: 1,
      borderBottomColor: render.colors.primary,
      textAlign: render.direction.start,
    },
  }),
  pageStyle: pageMargins,
  Page: oneColumnPage(Header),
}

function Header() {
  const render = useRender()
  const { colors, direction, spacing } = render
  const contacts = contactRow(render, 0.5)
  // The space beside the rule is the row's: wrapping, the engine forgets the margins of its boxes.
  const space = contacts.columnGap as number
  const rule = {
    ...direction.border(direction.start, 1, colors.primary),
    ...direction.padding(direction.start, space),
  }
  const rulesAtEdge = direction.margin(direction.start, -1 - space)
  return (
    <HeaderFrame
      style={{ ...direction.row, alignItems: 'center', columnGap: spacing.pictureGap(0.5) }}
    >
      <View style={{ flex: 1, rowGap: spacing.gapY(0.5) }}>
        <View style={{ ...direction.startAligned, rowGap: spacing.gapY(0.35) }}>
          <HeaderName style={headerName(render)} />
          <HeaderHeadline />
        </View>
        {/* Each line begins with a rule that is cut off. */}
        <View style={{ overflow: 'hidden' }}>
          <ContactList style={{ ...contacts, ...rulesAtEdge }}>
            <ContactItems
              item={contactItem(render)}
              cell={{ ...direction.row, alignItems: 'center', maxWidth: '100%', ...rule }}
            />
          </ContactList>
        </View>
      </View>
      <ProfilePicture />
    </HeaderFrame>
  )
}
