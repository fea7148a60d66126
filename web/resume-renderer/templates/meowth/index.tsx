import {
  ContactItems,
  ContactList,
  HeaderFrame,
  HeaderHeadline,
  HeaderName,
} from '@/web/resume-renderer/blocks/header'
import { ProfilePicture } from '@/web/resume-renderer/blocks/picture'
import { type RenderContextValue, useRender } from '@/web/resume-renderer/blocks/render-context'
import { View } from '@/web/resume-renderer/drawing/primitives'
import { type PartNode, templateManifest } from '@/web/resume-renderer/semantic/manifest'
import { oneColumnPage } from '@/web/resume-renderer/templates/shared/one-column-page'
import {
  commonBlockStyles,
  contactItem,
  contactRow,
  headerName,
  pageMargins,
  underlinedHeading,
} from '@/web/resume-renderer/templates/shared/styles'
import type { BlockStyleChanges, ResumeTemplate } from '@/web/resume-renderer/templates/template'

const inlineHeader = {
  owner: { kind: 'item-header', sectionTypes: ['experience', 'education', 'volunteer'] },
  primitive: 'View',
  at: 'start',
} as const satisfies Partial<PartNode>

/** Post, employer and period stand side by side in one line. */
export const meowth: ResumeTemplate = {
  manifest: templateManifest('meowth', {
    separateHeaderFields: true,
    parts: [
      {
        ...inlineHeader,
        name: 'inline-item-header-leading',
        take: [
          { kind: 'field', name: 'position', sectionTypes: ['experience', 'volunteer'] },
          { kind: 'field', name: 'location', sectionTypes: ['experience', 'volunteer'] },
          { kind: 'field', name: 'area', sectionTypes: ['education'] },
          { kind: 'field', name: 'degree', sectionTypes: ['education'] },
        ],
      },
      {
        ...inlineHeader,
        name: 'inline-item-header-middle',
        take: [
          { kind: 'field', name: 'company' },
          { kind: 'field', name: 'school' },
          { kind: 'field', name: 'organization' },
          { kind: 'link' },
        ],
      },
      {
        ...inlineHeader,
        name: 'inline-item-header-trailing',
        take: [{ kind: 'field', name: 'period' }],
      },
      {
        name: 'education-grade-row',
        owner: { kind: 'item' },
        primitive: 'Text',
        at: { after: { kind: 'item-header' } },
        take: [
          { kind: 'field', name: 'grade', sectionTypes: ['education'] },
          { kind: 'field', name: 'location', sectionTypes: ['education'] },
        ],
        fromItemHeader: true,
      },
    ],
  }),
  blockStyles,
  pageStyle: pageMargins,
  Page: oneColumnPage(Header),
}

function blockStyles(render: RenderContextValue): BlockStyleChanges {
  const { direction, spacing } = render
  const { fontSize } = render.typography.body
  return {
    ...commonBlockStyles(render),
    sectionHeading: {
      ...underlinedHeading(render),
      textTransform: 'uppercase',
      letterSpacing: 0,
      textAlign: direction.start,
    },
    inlineItemHeader: {
      ...direction.row,
      alignItems: 'flex-start',
      columnGap: Math.max(spacing.gapX(0.75), fontSize),
    },
    inlineItemHeaderLeading: { flex: 1, minWidth: 0 },
    inlineItemHeaderMiddle: { flex: 1, minWidth: 0 },
    // As wide as most periods are, so that the names before them stand in a column.
    inlineItemHeaderTrailing: {
      flexShrink: 0,
      minWidth: 11.5 * fontSize,
      textAlign: direction.end,
    },
  }
}

function Header() {
  const render = useRender()
  const { direction, spacing } = render
  return (
    <HeaderFrame
      style={{ ...direction.row, alignItems: 'flex-start', columnGap: spacing.pictureGap(1) }}
    >
      <View style={{ flex: 1, rowGap: spacing.gapY(0.5) }}>
        <View style={{ ...direction.startAligned, rowGap: spacing.gapY(0.35) }}>
          <HeaderName style={headerName(render)} />
          <HeaderHeadline style={{ opacity: 0.8 }} />
        </View>
        <ContactList style={contactRow(render, 0.75)}>
          <ContactItems item={contactItem(render)} />
        </ContactList>
      </View>
      <ProfilePicture />
    </HeaderFrame>
  )
}
