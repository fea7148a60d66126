export interface InstallerState {
  /** "ready": downloaded, waits to be installed. */
  status: 'disabled' | 'idle' | 'checking' | 'downloading' | 'ready' | 'error'
  version: string | null
  /** The server doesn't serve this client any longer. */
  required: boolean
  error: string | null
}

export interface WorkbenchUpdateState {
  /** "ready": something new waits for a restart. */
  status: 'idle' | 'checking' | 'current' | 'ready' | 'error' | 'disabled' | 'needs-app-update'
  activeVersion: string
  /** The newest one found. */
  version: string
  error: string | null
}
