const TOP_PX = 10

/** Marks the document while it stands at its top, for the header that lies over it. */
export const notePageTop = (): void =>
  void document.documentElement.toggleAttribute('data-top', window.scrollY <= TOP_PX)
