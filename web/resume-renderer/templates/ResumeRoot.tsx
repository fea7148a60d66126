import type { ResumeDocument } from '@/web/model/resume/document'
import { type BlockStyles, templateBaseStyles } from '@/web/resume-renderer/blocks/base-styles'
import { sectionsIn } from '@/web/resume-renderer/blocks/regions'
import {
  RenderProvider,
  type RenderContextValue,
  useRender,
} from '@/web/resume-renderer/blocks/render-context'
import type { SectionTitleResolver } from '@/web/resume-renderer/blocks/section-title'
import {
  SemanticRuntimeProvider,
  useSemanticResolver,
} from '@/web/resume-renderer/blocks/semantic-runtime'
import { TemplateProvider } from '@/web/resume-renderer/blocks/template-context'
import { Document, Page } from '@/web/resume-renderer/drawing/primitives'
import type { Style } from '@/web/resume-renderer/drawing/style'
import type { ResolvedTypography } from '@/web/resume-renderer/fonts/plan'
import { buildSemanticTree } from '@/web/resume-renderer/semantic/build-tree'
import type { Placement } from '@/web/resume-renderer/semantic/manifest'
import { nodeKeys } from '@/web/resume-renderer/semantic/node'
import { pageShowsHeader, type RenderOptions } from '@/web/resume-renderer/semantic/shown-content'
import { templates } from './index'
import type { ResumeTemplate } from './template'

interface ResumeRootProps {
  /** Normalised; its template draws it. */
  data: ResumeDocument
  typography: ResolvedTypography
  renderOptions?: RenderOptions
  resolveSectionTitle?: SectionTitleResolver
}

const pageSizes = { a4: 'A4', letter: 'LETTER', 'free-form': { width: 595.28 } } as const

/** The whole résumé as the layout engine's document. */
export function ResumeRoot({
  data,
  typography,
  renderOptions,
  resolveSectionTitle,
}: ResumeRootProps) {
  const { basics, metadata } = data
  const template = templates[metadata.template]
  return (
    <SemanticRuntimeProvider tree={buildSemanticTree(data, template.manifest, renderOptions)}>
      <RenderProvider data={data} typography={typography} resolveSectionTitle={resolveSectionTitle}>
        <Document
          title={basics.name}
          author={basics.name}
          creator={basics.name}
          subject={basics.headline}
          language={metadata.page.locale}
          hyphenation={metadata.typography.hyphenation ? 'auto' : 'manual'}
        >
          {metadata.layout.pages.map((page, index) => (
            <LayoutPage
              key={index}
              template={template}
              page={page}
              pageNumber={index + 1}
              showHeader={pageShowsHeader(data, index, renderOptions)}
            />
          ))}
        </Document>
      </RenderProvider>
    </SemanticRuntimeProvider>
  )
}

interface LayoutPageProps {
  template: ResumeTemplate
  page: ResumeDocument['metadata']['layout']['pages'][number]
  pageNumber: number
  showHeader: boolean
}

function LayoutPage({ template, page, pageNumber, showHeader }: LayoutPageProps) {
  const render = useRender()
  const pageNodeKey = nodeKeys.page(pageNumber)
  const tree = useSemanticResolver()
  const { size, style, ...flow } = tree.resolveNode(pageNodeKey)
  const sidebar = tree.renderedNode(nodeKeys.region(pageNodeKey, 'sidebar'))
  // A column without a word would only take room from the other.
  const fullWidth = page.fullWidth || !sidebar || sectionsIn(sidebar).length === 0
  const { format } = render.metadata.page
  const styles = {
    main: blockStylesOf(template, render, 'main'),
    sidebar: blockStylesOf(template, render, 'sidebar'),
  }
  return (
    <Page
      {...flow}
      size={size ?? pageSizes[format]}
      style={[
        styles.main.page,
        template.pageStyle(render),
        format === 'free-form' && { minHeight: 841.89 },
        style,
      ]}
    >
      <TemplateProvider manifest={template.manifest} styles={styles} pageNodeKey={pageNodeKey}>
        <template.Page page={{ ...page, fullWidth }} showHeader={showHeader} />
      </TemplateProvider>
    </Page>
  )
}

function blockStylesOf(
  template: ResumeTemplate,
  render: RenderContextValue,
  placement: Placement,
): BlockStyles {
  const base = templateBaseStyles(render)
  const own = Object.entries(template.blockStyles(render, placement)).map(([name, style]) => [
    name,
    { ...(base[name as keyof BlockStyles] as Style), ...(style as Style) },
  ])
  return { ...base, ...Object.fromEntries(own) }
}
