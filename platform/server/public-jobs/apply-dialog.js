// Opens the one-click application over the job, where scripts run; otherwise the link leads to it.
const dialog = document.getElementById('apply')
const frameOf = () => dialog.querySelector('iframe')
const state = dialog.querySelector('[role=status]')

function fillDialog(link) {
  const query = new URLSearchParams({
    embed: '1',
    flow: 'seo-apply',
    redirect: link.getAttribute('href'),
    // Nobody has signed in yet, who would be told what this server reads.
    ...('pictures' in dialog.dataset && { pictures: '1' }),
  })
  const frame = document.createElement('iframe')
  frame.title = 'AI一键网申'
  frame.src = `/auth?${query}`
  state.textContent = '正在打开…'
  frame.addEventListener('load', () => {
    // The browser's own page about a dead line can't be read.
    if (frame.contentDocument) return
    frame.remove()
    state.textContent = '网络连接异常，请关闭后再点一次'
  })
  dialog.prepend(frame)
}

function showFrame(frame) {
  if (frame.className) return
  frame.className = 'ready'
  frame.focus()
}

document.addEventListener('click', (event) => {
  const link = event.target.closest('a[data-apply]')
  if (event.target === dialog || event.target.closest('#apply button')) dialog.close()
  if (!link || event.ctrlKey || event.metaKey || event.shiftKey) return
  event.preventDefault()
  // Whoever closed it by mistake finds their résumé and what they typed again.
  if (!dialog.querySelector('.ready')) {
    frameOf()?.remove()
    fillDialog(link)
  }
  dialog.showModal()
})

addEventListener('message', ({ origin, source, data }) => {
  const frame = frameOf()
  if (origin !== location.origin || !frame || source !== frame.contentWindow) return
  showFrame(frame)
  if (data.type === 'vandu-seo-size') frame.style.height = `${data.height}px`
  if (data.type === 'vandu-seo-continue') location.assign(data.path)
  if (data.type === 'vandu-login-modal-close') dialog.close()
})

// Whoever comes back from their application finds the job, not a form that has done its work.
addEventListener('pagehide', () => {
  dialog.close()
  frameOf()?.remove()
})
