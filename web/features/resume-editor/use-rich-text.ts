import { TextAlign } from '@tiptap/extension-text-align'
import { Color, TextStyle } from '@tiptap/extension-text-style'
import { Selection } from '@tiptap/extensions'
import { StarterKit } from '@tiptap/starter-kit'
import { createDocument, type Editor, Extension, useEditor } from '@tiptap/vue-3'
import { watch } from 'vue'
import { cleanPastedHtml, listedLines } from './pasted-html'

/**
 * In a list the key indents. Where it can't, it stays: the next word typed belongs there. Pressed once
 * more, it goes on to the next field, or the keyboard alone would never leave.
 */
const listTab = Extension.create({
  name: 'listTab',
  priority: 1000,
  addStorage: () => ({ isWaiting: false }),
  addKeyboardShortcuts() {
    return {
      Tab: ({ editor }) => {
        if (!editor.isActive('listItem') || editor.can().sinkListItem('listItem')) return false
        this.storage.isWaiting = !this.storage.isWaiting
        return this.storage.isWaiting
      },
    }
  },
  onTransaction() {
    this.storage.isWaiting = false
  },
})

/** Only what the printed page and the Markdown know. */
const extensions = [
  StarterKit.configure({
    codeBlock: false,
    trailingNode: false,
    link: {
      openOnClick: false,
      protocols: ['http', 'https'],
      HTMLAttributes: { target: null, rel: null },
    },
  }),
  TextStyle,
  Color,
  TextAlign.configure({ types: ['heading', 'paragraph'], alignments: ['center'] }),
  listTab,
  // The chosen words stay marked while the address of a link is typed.
  Selection,
]

/** An empty paragraph would print the heading of a section that says nothing. */
const htmlOf = (editor: Pick<Editor, 'isEmpty' | 'getHTML'>) =>
  editor.isEmpty ? '' : editor.getHTML()

/** An editor of one text that others may change, too: it follows them and tells its own changes. */
export function useRichText(
  text: () => string,
  attributes: Record<string, string>,
  publish: (html: string) => void,
) {
  let known = ''

  const editor = useEditor({
    content: text(),
    extensions,
    editorProps: {
      attributes,
      transformPastedHTML: cleanPastedHtml,
      handlePaste: (view, { clipboardData: pasted }) => {
        if (!pasted || pasted.types.includes('text/html')) return false
        const isInList = editor.value?.isActive('listItem') ?? false
        const html = listedLines(pasted.getData('text/plain'), isInList)
        return html !== undefined && view.pasteHTML(html)
      },
      handleDOMEvents: {
        // The last character arrives just after the event.
        compositionend: () => void setTimeout(tell),
      },
    },
    onCreate: ({ editor: created }) => (known = htmlOf(created)),
    onUpdate: tell,
  })

  /** Half a word of Pinyin is not yet text. */
  function tell() {
    const { value } = editor
    if (!value || value.isDestroyed || value.view.composing) return
    const html = htmlOf(value)
    if (html === known) return
    known = html
    publish(html)
  }

  watch(text, (html) => {
    const { value } = editor
    if (!value || value.view.composing || html === known) return
    follow(value, html)
    known = htmlOf(value)
  })

  return editor
}

/** Replaces only what differs: the cursor stays in its place, and undo knows the change. */
function follow({ state, schema, view }: Editor, html: string) {
  const next = createDocument(html, schema).content
  const start = state.doc.content.findDiffStart(next)
  const end = state.doc.content.findDiffEnd(next)
  if (start === null || !end) return
  const overlap = Math.max(0, start - Math.min(end.a, end.b))
  const slice = createDocument(html, schema).slice(start, end.b + overlap)
  const change = state.tr.replace(start, end.a + overlap, slice)
  view.dispatch(change.setMeta('preventUpdate', true))
}
