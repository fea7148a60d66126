// Opens the one-click application over the job, where scripts run; otherwise the link leads to it.
const dialog = document.getElementById('apply')

function openApplication(link) {
  const query = new URLSearchParams({
    embed: '1',
    flow: 'seo-apply',
    redirect: link.getAttribute('href'),
  })
  const frame = document.createElement('iframe')
  frame.title = 'AI一键网申'
  frame.src = `/auth?${query}`
  dialog.replaceChildren(frame)
  dialog.showModal()
}

document.addEventListener('click', (event) => {
  const link = event.target.closest('a[data-apply]')
  if (event.target === dialog) dialog.close()
  if (!link || event.ctrlKey || event.metaKey || event.shiftKey) return
  event.preventDefault()
  openApplication(link)
})

addEventListener('message', ({ origin, source, data }) => {
  const frame = dialog.querySelector('iframe')
  if (origin !== location.origin || !frame || source !== frame.contentWindow) return
  if (data.type === 'vandu-seo-size') frame.style.height = `${data.height}px`
  if (data.type === 'vandu-seo-continue') location.assign(data.path)
  if (data.type === 'vandu-login-modal-close') dialog.close()
})
