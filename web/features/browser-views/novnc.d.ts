declare module '@novnc/novnc' {
  interface Events {
    connect: CustomEvent
    disconnect: CustomEvent
    credentialsrequired: CustomEvent<{ types: string[] }>
  }

  /** What this product uses of the client for remote desktops. */
  export default class RFB extends EventTarget {
    constructor(
      target: HTMLElement,
      address: string,
      options?: { credentials?: { password: string } },
    )
    background: string
    focusOnClick: boolean
    resizeSession: boolean
    scaleViewport: boolean
    viewOnly: boolean
    disconnect(): void
    sendCredentials(credentials: { password: string }): void
    addEventListener<Name extends keyof Events>(
      name: Name,
      listener: (event: Events[Name]) => void,
    ): void
  }
}
