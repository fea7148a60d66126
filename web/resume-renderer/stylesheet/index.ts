import type { ResumeDocument } from '@/web/model/resume/document'
import { resolveBindings } from '@/web/resume-renderer/semantic/bindings'
import type { SemanticTreeResult } from '@/web/resume-renderer/semantic/build-tree'
import type { TemplateManifest } from '@/web/resume-renderer/semantic/manifest'
import { nodeKeys, type SemanticNode } from '@/web/resume-renderer/semantic/node'
import { applySemanticCss } from './apply'
import { buildBaseStructure, buildBaseStyles } from './builder-styles'
import { compileSemanticCss } from './compile'
import { hasFatal, type SemanticCssDiagnostic } from './findings'
import { plainRecord } from './node-style'
import { A4, LETTER } from './page-size'
import { toNodePresentation } from './present'

const noStylesheet = { languageVersion: 1, text: '' }

/** The tree as the résumé's own stylesheet wants it; a bad one changes nothing. */
export function styleTree(
  document: ResumeDocument,
  sourceTree: SemanticNode,
  manifest: TemplateManifest,
): SemanticTreeResult & { diagnostics: readonly SemanticCssDiagnostic[] } {
  const { metadata, picture } = document
  const { program, diagnostics } = compileSemanticCss(metadata.stylesheet?.source ?? noStylesheet)
  const unstyled = { sourceTree, renderTree: sourceTree, presentation: new Map() }
  if (!program) return { ...unstyled, diagnostics }
  // Most résumés have no rules.
  if (program.rules.length === 0) {
    const presentation = new Map(
      buildBaseStructure(document, sourceTree).map(([key, record]) => [
        key,
        toNodePresentation({ ...record, specified: new Set() }, record),
      ]),
    )
    return { ...unstyled, presentation, diagnostics }
  }

  const baseStyles = buildBaseStyles(document, sourceTree)
  const size = metadata.page.format === 'letter' ? LETTER : A4
  const applied = applySemanticCss(program, sourceTree, {
    baseStyles,
    baseSettings: { picture, ...metadata, layout: metadata.layout },
    pages: new Map(metadata.layout.pages.map((_, index) => [nodeKeys.page(index + 1), size])),
    aliases: aliasesIn(sourceTree, manifest),
  })
  const all = [...diagnostics, ...applied.diagnostics]
  if (hasFatal(applied.diagnostics)) return { ...unstyled, diagnostics: all }
  const presentation = new Map(
    [...applied.nodes].map(([key, record]) => [
      key,
      toNodePresentation(record, baseStyles.get(key) ?? plainRecord),
    ]),
  )
  return { sourceTree, renderTree: applied.renderTree, presentation, diagnostics: all }
}

function aliasesIn(tree: SemanticNode, manifest: TemplateManifest) {
  const aliases = new Map<string, string[]>()
  for (const [key, binding] of resolveBindings(tree, manifest)) {
    if (!('aliasOf' in binding)) continue
    aliases.set(binding.aliasOf, [...(aliases.get(binding.aliasOf) ?? []), key])
  }
  return aliases
}
