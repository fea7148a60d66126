import { Text, View } from '@/web/resume-renderer/drawing/primitives'
import { mergeStyle, type Style } from '@/web/resume-renderer/drawing/style'
import { nodeKeys } from '@/web/resume-renderer/semantic/node'
import type { PrintedSection } from '@/web/resume-renderer/semantic/shown-content'
import { shrinkingText } from './base-styles'
import { numberOf, SemanticIcon, SemanticText } from './primitives'
import { useRender } from './render-context'
import { sectionDisplayTitle } from './section-title'
import { boxFlow, useCurrentNodeKey, useSemanticResolver } from './semantic-runtime'
import { useTemplateStyles } from './template-context'

const defaultSectionIcons: Record<PrintedSection['type'], string> = {
  summary: 'article',
  profiles: 'messenger-logo',
  experience: 'briefcase',
  education: 'graduation-cap',
  projects: 'code-simple',
  skills: 'compass-tool',
  languages: 'translate',
  interests: 'football',
  awards: 'trophy',
  certifications: 'certificate',
  publications: 'books',
  volunteer: 'hand-heart',
  references: 'phone',
  'cover-letter': 'envelope-simple',
}

const textProperties = [
  'color',
  'direction',
  'fontSize',
  'fontStyle',
  'fontWeight',
  'letterSpacing',
  'lineHeight',
  'textAlign',
  'textDecoration',
  'textTransform',
] as const

/** What a heading's style says of its text; the rest belongs to the box around icon and text. */
const textPartOf = (style: Style): Style =>
  Object.fromEntries(
    textProperties.flatMap((name) => (style[name] === undefined ? [] : [[name, style[name]]])),
  )

export function SectionHeading({ section }: { section: PrintedSection }) {
  const render = useRender()
  const tree = useSemanticResolver()
  const styles = useTemplateStyles()
  const key = nodeKeys.sectionHeading(useCurrentNodeKey())
  const iconKey = nodeKeys.icon(key, 'section')
  const title = sectionDisplayTitle(
    section,
    render.metadata.page.locale,
    render.resolveSectionTitle,
  )
  const presentation = tree.resolveNode(key)
  // A line that the stylesheet adds has the colour of the template's lines.
  const line = presentation.style?.borderBottomWidth
    ? { borderBottomColor: render.colors.primary }
    : undefined
  const own = [line, styles.sectionHeading]
  if (!tree.isNodeVisible(iconKey)) {
    return (
      <SemanticText variant="heading" nodeKey={key} style={own}>
        {title}
      </SemanticText>
    )
  }

  const box = mergeStyle([own, presentation.style])
  const text = { ...styles.heading, ...textPartOf(box) }
  const size = numberOf(text.fontSize) ?? render.typography.heading.fontSize
  const lineHeight = size * (numberOf(text.lineHeight) ?? 1)
  const iconSize = Math.min(size, lineHeight)
  return (
    <View
      wrap={false}
      {...boxFlow(presentation)}
      data-resume-node={key}
      style={[box, render.direction.row, { alignItems: 'flex-start', columnGap: 5 }]}
    >
      <SemanticIcon
        nodeKey={iconKey}
        name={section.icon || defaultSectionIcons[section.type]}
        color={styles.sectionHeadingIcon.color}
        size={iconSize}
        style={{ marginTop: (lineHeight - iconSize) / 2 }}
      />
      <Text style={[text, shrinkingText]}>{title}</Text>
    </View>
  )
}
