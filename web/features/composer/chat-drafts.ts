import { reactive } from 'vue'
import { type PendingAttachment, releasePreviews } from './pending-attachments'

export interface ChatFile extends PendingAttachment {
  /** Known once it is stored on the server. */
  materialId?: number
  url?: string
}

/** A message keeps its id until it has arrived, so that trying again makes no second copy. */
export interface SendAttempt {
  id: string
  /** What the id was made for. */
  signature: string
}

/** The unsent input of one conversation. */
export interface ChatDraft {
  text: string
  files: ChatFile[]
  error: string
  busy: boolean
  uploading: boolean
  attempt: SendAttempt | null
  /** The desktop client opens a new conversation under this id. */
  newTaskId: string
}

const NEW = 'new'

const emptyDraft = (text: string): ChatDraft =>
  reactive({
    text,
    files: [],
    error: '',
    busy: false,
    uploading: false,
    attempt: null,
    newTaskId: crypto.randomUUID(),
  })

export interface KeptTexts {
  find: (taskId: string) => string
  keep: (taskId: string, text: string) => void
}

export interface KeptFiles {
  find: (taskId: string) => Promise<ChatFile[]>
  keep: (taskId: string, files: readonly ChatFile[]) => void
}

/**
 * The drafts of all conversations; `NEW` while none is shown. Their texts outlive the page, and their
 * files where there is a place for them.
 */
export function createChatDrafts(kept: KeptTexts, files?: KeptFiles) {
  const drafts = new Map<string, ChatDraft>()
  /** Which files of a draft are kept, by their keys. */
  const keptKeys = new WeakMap<ChatDraft, string>()
  const keysOf = (draft: ChatDraft) => draft.files.map(({ key }) => key).join()

  function draftOf(taskId: string | null | undefined): ChatDraft {
    const key = taskId ?? NEW
    const known = drafts.get(key)
    if (known) return known
    const draft = emptyDraft(kept.find(key))
    drafts.set(key, draft)
    void bringFiles(key, draft)
    return draft
  }

  async function bringFiles(key: string, draft: ChatDraft): Promise<void> {
    const found = (await files?.find(key)) ?? []
    if (found.length === 0 || drafts.get(key) !== draft) return
    const added = draft.files
    draft.files = found
    keptKeys.set(draft, keysOf(draft))
    draft.files = [...found, ...added]
  }

  function keepFiles(): void {
    for (const [key, draft] of drafts) {
      const keys = keysOf(draft)
      if (keys === (keptKeys.get(draft) ?? '')) continue
      keptKeys.set(draft, keys)
      files?.keep(key, draft.files)
    }
  }

  return {
    draftOf,
    /** What was typed before the first message stays with the conversation it has opened. */
    adopt(taskId: string | null | undefined): void {
      const fresh = drafts.get(NEW)
      if (!fresh || fresh.newTaskId !== taskId) return
      drafts.delete(NEW)
      kept.keep(NEW, '')
      files?.keep(NEW, [])
      drafts.set(taskId, fresh)
      keptKeys.delete(fresh)
      keepFiles()
    },
    keepFiles,
    keepTexts(): void {
      for (const [key, { text }] of drafts) kept.keep(key, text)
    },
    forgetAll(): void {
      for (const draft of drafts.values()) releasePreviews(draft.files)
      drafts.clear()
    },
  }
}

/** The id of this message: the one of the last attempt while nothing about it has changed. */
export function attemptFor(last: SendAttempt | null, signature: string): SendAttempt {
  return last?.signature === signature ? last : { id: crypto.randomUUID(), signature }
}

export function removeFiles(draft: ChatDraft, keys: readonly string[]): void {
  releasePreviews(draft.files.filter(({ key }) => keys.includes(key)))
  draft.files = draft.files.filter(({ key }) => !keys.includes(key))
}
