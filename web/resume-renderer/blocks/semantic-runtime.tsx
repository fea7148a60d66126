import { createContext, type ReactNode, useContext } from 'react'
import type { SemanticTreeResult } from '@/web/resume-renderer/semantic/build-tree'
import {
  nodeKeys,
  type SemanticNode,
  type SemanticNodeKey,
} from '@/web/resume-renderer/semantic/node'
import type { NodePresentation } from '@/web/resume-renderer/semantic/presentation'

interface Entry<Value> {
  nodeKey: SemanticNodeKey
  value: Value
}

/** A tree's nodes by key, in document order. */
type NodeIndex = ReadonlyMap<
  SemanticNodeKey,
  { node: SemanticNode; parent?: SemanticNode; place: number }
>

function indexNodes(tree: SemanticNode): NodeIndex {
  const index = new Map<
    SemanticNodeKey,
    { node: SemanticNode; parent?: SemanticNode; place: number }
  >()
  const add = (node: SemanticNode, parent?: SemanticNode): void => {
    if (!index.has(node.key)) index.set(node.key, { node, parent, place: index.size })
    for (const child of node.children) add(child, node)
  }
  add(tree)
  return index
}

const nothingSet: NodePresentation = {}

/** Answers what the drawing blocks ask of the tree. */
function createSemanticResolver({ presentation, sourceTree, renderTree }: SemanticTreeResult) {
  const source = indexNodes(sourceTree)
  const rendered = renderTree === sourceTree ? source : indexNodes(renderTree)
  const placeIn = (index: NodeIndex) => (a: Entry<unknown>, b: Entry<unknown>) =>
    (index.get(a.nodeKey)?.place ?? 0) - (index.get(b.nodeKey)?.place ?? 0)

  return {
    resolveNode: (key: SemanticNodeKey | null): NodePresentation =>
      (key && presentation.get(key)) || nothingSet,
    isNodeVisible: (key: SemanticNodeKey): boolean => rendered.has(key),
    isNodeInSource: (key: SemanticNodeKey): boolean => source.has(key),
    renderedNode: (key: SemanticNodeKey): SemanticNode | undefined => rendered.get(key)?.node,
    /** The node whose element holds a field together with others, if any does. */
    combinedTextKey: (field: SemanticNodeKey): SemanticNodeKey | null => {
      const parent = source.get(field)?.parent
      if (parent?.kind !== 'combined-text') return null
      return parent.attributes.owner === 'parent'
        ? (source.get(parent.key)?.parent?.key ?? null)
        : parent.key
    },
    /** A field stands in the header of its item or beside it, as the tree decides. */
    fieldKey: (owner: SemanticNodeKey, name: string): SemanticNodeKey => {
      const header = '/item-header'
      const item = owner.endsWith(header) ? owner.slice(0, -header.length) : owner
      const inHeader = nodeKeys.field(nodeKeys.itemHeader(item), name)
      return source.has(inHeader) ? inHeader : nodeKeys.field(item, name)
    },
    /** Drops what is hidden, and keeps the given order unless the stylesheet moved something. */
    orderByRenderedKeys: <Value,>(entries: readonly Entry<Value>[]): Value[] => {
      const shown = entries.filter(({ nodeKey }) => rendered.has(nodeKey))
      if (rendered === source) return shown.map(({ value }) => value)
      const asWritten = shown.toSorted(placeIn(source))
      const asShown = shown.toSorted(placeIn(rendered))
      const isMoved = asShown.some((entry, index) => entry !== asWritten[index])
      return (isMoved ? asShown : shown).map(({ value }) => value)
    },
  }
}
type SemanticResolver = ReturnType<typeof createSemanticResolver>

const Resolver = createContext<SemanticResolver | null>(null)
const CurrentNode = createContext<SemanticNodeKey>('')

export function SemanticRuntimeProvider({
  tree,
  children,
}: {
  tree: SemanticTreeResult
  children: ReactNode
}) {
  return <Resolver value={createSemanticResolver(tree)}>{children}</Resolver>
}

export function useSemanticResolver(): SemanticResolver {
  const resolver = useContext(Resolver)
  if (!resolver) {
    throw new Error('useSemanticResolver must be called inside a <SemanticRuntimeProvider>.')
  }
  return resolver
}

/** The node that the enclosing block draws. */
export const useCurrentNodeKey = (): SemanticNodeKey => useContext(CurrentNode)

export function CurrentNodeProvider({
  nodeKey,
  children,
}: {
  nodeKey: SemanticNodeKey
  children: ReactNode
}) {
  return <CurrentNode value={nodeKey}>{children}</CurrentNode>
}

/** How a page breaks around a box, as the stylesheet says; only what it sets. */
export function boxFlow({ break: startsPage, wrap, fixed, minPresenceAhead }: NodePresentation) {
  return withoutUndefined({ break: startsPage, wrap, fixed, minPresenceAhead })
}

export function textFlow(presentation: NodePresentation) {
  const { orphans, widows } = presentation
  return { ...boxFlow(presentation), ...withoutUndefined({ orphans, widows }) }
}

const withoutUndefined = <Fields extends object>(fields: Fields): Partial<Fields> =>
  Object.fromEntries(
    Object.entries(fields).filter(([, value]) => value !== undefined),
  ) as Partial<Fields>
