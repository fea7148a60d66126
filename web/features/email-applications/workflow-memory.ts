const keyOf = (uid: number) => `vandu-email-workflow-seen:${uid}`

/** Whether the user has once seen to the end how applications by e-mail go. */
export function hasSeenWorkflow(uid: number | undefined): boolean {
  try {
    return uid !== undefined && localStorage.getItem(keyOf(uid)) === '1'
  } catch {
    return false
  }
}

export function noteWorkflowSeen(uid: number | undefined): void {
  try {
    if (uid !== undefined) localStorage.setItem(keyOf(uid), '1')
  } catch {
    // A blocked storage only means that the guide comes first again.
  }
}
