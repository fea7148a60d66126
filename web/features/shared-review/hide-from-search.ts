import { onScopeDispose } from 'vue'

const entries = { robots: 'noindex, nofollow, noarchive', referrer: 'no-referrer' }

/** The address is a key: as long as it is shown, no other site may learn or list it. */
export function hideFromSearch(): void {
  for (const [name, content] of Object.entries(entries)) {
    const known = document.head.querySelector<HTMLMetaElement>(`meta[name=${name}]`)
    const entry = known ?? document.head.appendChild(document.createElement('meta'))
    const before = entry.content
    Object.assign(entry, { name, content })
    onScopeDispose(() => {
      if (known) entry.content = before
      else entry.remove()
    })
  }
}
