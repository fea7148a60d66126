import { onScopeDispose } from 'vue'

/** The page's address is a key: no site that is opened from here may learn it. */
export function withholdReferrer(): void {
  const ownEntry = document.head.querySelector<HTMLMetaElement>('meta[name=referrer]')
  const entry = ownEntry ?? document.head.appendChild(document.createElement('meta'))
  const before = entry.content
  entry.name = 'referrer'
  entry.content = 'no-referrer'
  onScopeDispose(() => {
    if (ownEntry) entry.content = before
    else entry.remove()
  })
}
