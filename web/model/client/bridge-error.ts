/** An error's message without what the client's request channel puts in front of it. */
export function bridgeErrorMessage(error: unknown): string {
  const text = error instanceof Error ? error.message : String(error)
  return text.replace(/^Error invoking remote method '[^']*': (Error: )?/, '')
}
