// Opens the one-click application over the job, where scripts run; otherwise the link leads to it.
const dialog = document.getElementById('apply')
const frameOf = () => dialog.querySelector('iframe')

function fillDialog(link) {
  const query = new URLSearchParams({
    embed: '1',
    flow: 'seo-apply',
    redirect: link.getAttribute('href'),
  })
  const frame = document.createElement('iframe')
  frame.title = 'AI一键网申'
  frame.src = `/auth?${query}`
  dialog.prepend(frame)
}

document.addEventListener('click', (event) => {
  const link = event.target.closest('a[data-apply]')
  if (event.target === dialog || event.target.closest('#apply button')) dialog.close()
  if (!link || event.ctrlKey || event.metaKey || event.shiftKey) return
  event.preventDefault()
  // Whoever closed it by mistake finds their résumé and what they typed again.
  if (!frameOf()) fillDialog(link)
  dialog.showModal()
})

addEventListener('message', ({ origin, source, data }) => {
  const frame = frameOf()
  if (origin !== location.origin || !frame || source !== frame.contentWindow) return
  if (data.type === 'vandu-seo-size') frame.style.height = `${data.height}px`
  if (data.type === 'vandu-seo-continue') location.assign(data.path)
  if (data.type === 'vandu-login-modal-close') dialog.close()
})

// Whoever comes back from their application finds the job, not a form that has done its work.
addEventListener('pagehide', () => {
  dialog.close()
  frameOf()?.remove()
})
