export interface TargetInfo {
  targetId: string
  type: string
  title: string
  url: string
  /** The page that opened it. */
  openerId?: string
  browserContextId?: string
}

export interface ScreencastFrame {
  /** A picture as Base64. */
  data: string
  metadata: { deviceWidth: number; deviceHeight: number }
  /** What acknowledges the frame. */
  sessionId: number
}

export interface FrameInfo {
  id: string
  /** Absent for the main frame. */
  parentId?: string
  loaderId: string
  url: string
  /** The address that failed, when the browser shows its own page about it. */
  unreachableUrl?: string
  securityOrigin: string
}

export interface PausedRequest {
  requestId: string
  frameId: string
  resourceType: string
  /** Absent where the document that sends it is already being left. */
  networkId?: string
  /** Set when a server's answer sent the request on. */
  redirectedRequestId?: string
  request: {
    url: string
    method: string
    headers: Record<string, string>
    hasPostData?: boolean
    postData?: string
    /** In Base64; absent where a file is sent along. */
    postDataEntries?: { bytes?: string }[]
  }
}

/** The events that the host listens to, with what it reads of them. */
export interface ProtocolEvents {
  'Browser.downloadProgress': { guid: string; state: 'inProgress' | 'completed' | 'canceled' }
  'Browser.downloadWillBegin': {
    guid: string
    frameId: string
    url: string
    suggestedFilename: string
  }
  'Fetch.requestPaused': PausedRequest
  'Inspector.targetCrashed': unknown
  /** Scripts have begun to write the frame's document. */
  'Page.documentOpened': { frame: FrameInfo }
  'Page.domContentEventFired': unknown
  'Page.frameDetached': { frameId: string }
  'Page.frameNavigated': { frame: FrameInfo }
  'Page.frameRequestedNavigation': { frameId: string; reason: string; url: string }
  'Page.frameStartedLoading': { frameId: string }
  'Page.frameStartedNavigating': { frameId: string; url: string; navigationType: string }
  'Page.frameStoppedLoading': { frameId: string }
  'Network.loadingFailed': { requestId: string; type: string; errorText: string }
  'Network.responseReceived': {
    requestId: string
    type: string
    response: { status: number }
  }
  'Page.javascriptDialogClosed': unknown
  'Page.javascriptDialogOpening': { type: string; message: string }
  'Page.lifecycleEvent': { frameId: string; loaderId: string; name: string }
  'Page.loadEventFired': unknown
  'Page.navigatedWithinDocument': { frameId: string; url: string }
  'Page.screencastFrame': ScreencastFrame
  'Runtime.bindingCalled': { name: string; payload: string; executionContextId: number }
  'Runtime.executionContextCreated': {
    context: { id: number; name: string; auxData?: { frameId?: string } }
  }
  'Runtime.executionContextDestroyed': { executionContextId: number }
  'Runtime.executionContextsCleared': unknown
  'Target.attachedToTarget': {
    sessionId: string
    targetInfo: TargetInfo
    waitingForDebugger: boolean
  }
  'Target.targetCreated': { targetInfo: TargetInfo }
  'Target.targetDestroyed': { targetId: string }
  'Target.targetInfoChanged': { targetInfo: TargetInfo }
  /** Not the protocol's own: the session has ended. */
  detached: unknown
}
