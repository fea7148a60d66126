export interface PageQuestion {
  question: string
  answer: string
}

export interface PageSection {
  title: string
  paragraphs?: string[]
  items?: string[]
  table?: { headers: string[]; rows: string[][] }
  links?: { label: string; href: string }[]
  copyText?: { label: string; text: string }
  preview?: { src: string; alt: string; href: string; label: string; caption: string }
}

/** The long text of a public page. It comes with the page's own code, not with the first load. */
export interface PublicPageText {
  /** Feature pages only. */
  answer?: { question: string; text: string }
  /** Feature pages only. */
  steps?: { title: string; desc: string }[]
  sections: PageSection[]
  faqs: PageQuestion[]
  related: string[]
}

const loaded = new Map<string, PublicPageText>()

/**
 * Called by the page's loader as soon as its text is there; `updateDocumentHead` afterwards brings
 * the questions into the document head too.
 */
export function rememberPageText(path: string, text: PublicPageText): void {
  loaded.set(path, text)
}

export const findPageText = (path: string): PublicPageText | undefined => loaded.get(path)
