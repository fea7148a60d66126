import { type ReactElement, createContext } from 'react'
import createReconciler from 'react-reconciler'
import { ConcurrentRoot, DefaultEventPriority } from 'react-reconciler/constants'

export type HostKind = 'Document' | 'Page' | 'View' | 'Text' | 'Link' | 'Image' | 'Svg'

export interface HostElement {
  type: HostKind
  props: Record<string, unknown>
  children: HostNode[]
}

export interface HostText {
  type: '#text'
  text: string
}

export type HostNode = HostElement | HostText

interface Container {
  children: HostNode[]
}

/** Runs a template's components, hooks and effects at once, and returns what they draw. */
export function renderElementTree(root: ReactElement): HostNode[] {
  const container: Container = { children: [] }
  const errors: unknown[] = []
  const collect = (error: unknown) => {
    errors.push(error)
  }
  const fiber = reconciler.createContainer(
    container,
    ConcurrentRoot,
    null,
    false,
    null,
    'resume',
    collect,
    collect,
    collect,
    nothing,
    null,
  )
  update(root, fiber)
  const nodes = [...container.children]
  update(null, fiber)
  if (errors.length > 0) throw errors[0]
  return nodes
}

function update(
  element: ReactElement | null,
  fiber: ReturnType<typeof reconciler.createContainer>,
) {
  reconciler.updateContainerSync(element, fiber, null, null)
  reconciler.flushSyncWork()
  while (reconciler.flushPassiveEffects()) reconciler.flushSyncWork()
}

function withoutChildren(given: Record<string, unknown>) {
  const props = { ...given }
  delete props.children
  return props
}

function append(parent: Container, child: HostNode) {
  remove(parent, child)
  parent.children.push(child)
}

function insert(parent: Container, child: HostNode, before: HostNode) {
  remove(parent, child)
  const at = parent.children.indexOf(before)
  parent.children.splice(at < 0 ? parent.children.length : at, 0, child)
}

function remove(parent: Container, child: HostNode) {
  const at = parent.children.indexOf(child)
  if (at >= 0) parent.children.splice(at, 1)
}

const nothing = () => {}
const nobody = () => null
const no = () => false

let updatePriority: number = DefaultEventPriority

const reconciler = createReconciler<
  HostKind,
  Record<string, unknown>,
  Container,
  HostElement,
  HostText,
  never,
  never,
  never,
  never,
  HostNode,
  object,
  never,
  ReturnType<typeof setTimeout>,
  -1,
  null,
  null,
  null,
  never,
  never,
  never
>({
  supportsMutation: true,
  supportsPersistence: false,
  supportsHydration: false,
  isPrimaryRenderer: false,
  rendererVersion: '1',
  rendererPackageName: 'resume-renderer',
  extraDevToolsConfig: null,
  bindToConsole: () => nothing,

  createInstance: (type, props) => ({ type, props: withoutChildren(props), children: [] }),
  createTextInstance: (text) => ({ type: '#text', text }),
  shouldSetTextContent: no,
  finalizeInitialChildren: no,

  appendInitialChild: append,
  appendChild: append,
  appendChildToContainer: append,
  insertBefore: insert,
  insertInContainerBefore: insert,
  removeChild: remove,
  removeChildFromContainer: remove,
  clearContainer: (container) => {
    container.children = []
  },
  commitUpdate: (instance, _type, _before, props) => {
    instance.props = withoutChildren(props)
  },
  commitTextUpdate: (instance, _before, text) => {
    instance.text = text
  },

  getRootHostContext: () => ({}),
  getChildHostContext: (context) => context,
  getPublicInstance: (instance) => instance,
  prepareForCommit: nobody,
  resetAfterCommit: nothing,
  preparePortalMount: nothing,
  getInstanceFromNode: nobody,
  beforeActiveInstanceBlur: nothing,
  afterActiveInstanceBlur: nothing,
  prepareScopeUpdate: nothing,
  getInstanceFromScope: nobody,
  detachDeletedInstance: nothing,
  hideInstance: nothing,
  unhideInstance: nothing,
  hideTextInstance: nothing,
  unhideTextInstance: nothing,

  scheduleTimeout: setTimeout,
  cancelTimeout: clearTimeout,
  noTimeout: -1,
  setCurrentUpdatePriority: (priority) => {
    updatePriority = priority
  },
  getCurrentUpdatePriority: () => updatePriority,
  resolveUpdatePriority: () => updatePriority || DefaultEventPriority,
  trackSchedulerEvent: nothing,
  resolveEventType: nobody,
  resolveEventTimeStamp: () => -1,
  shouldAttemptEagerTransition: no,
  requestPostPaintCallback: nothing,
  maySuspendCommit: no,
  maySuspendCommitOnUpdate: no,
  maySuspendCommitInSyncRender: no,
  suspendOnActiveViewTransition: nothing,
  getSuspendedCommitReason: nobody,
  preloadInstance: () => true,
  startSuspendingCommit: nobody,
  suspendInstance: nothing,
  waitForCommitToBeReady: nobody,
  NotPendingTransition: null,
  HostTransitionContext: createContext(null) as never,
  resetFormInstance: nothing,
})
