// A text with a toolbar in a page of its own within a frame, one that is drawn from a document of its own, and
// uploads whose fields lie elsewhere.
const sent = {}
window.answers = () => ({
  ...sent,
  letter: document
    .querySelector('iframe')
    .contentDocument.querySelector('#area')
    .innerText.trim()
    .replace(/\n+/g, '\n'),
})
document.body.innerHTML = `<style>.b{background:#26c;color:#fff;padding:8px 16px;display:inline-block;border-radius:4px}.g{margin:18px;display:flex;gap:12px}.g>b{width:110px}</style>
<div class=g><b>自荐信</b><div><iframe src="/forms/editor-frame.html" width=520 height=190></iframe></div></div>
<div class=g><b>自我介绍</b><div id=about contenteditable style="width:400px;min-height:60px;border:1px solid #999"></div></div>
<div class=g><b>附件简历</b><div><div class=b id=cv>选择文件</div><p>支持 pdf、doc，不超过 10M</p></div></div>
<div class=g><b>成绩单</b><div><div class=b id=marks>选择文件</div><span></span></div></div>
<div class=g><b>备注</b><textarea id=more></textarea></div>
<div style="display:none"><input type=file id=f1><input type=file id=f2></div>`
// It keeps what it is told of, and draws that alone.
const about = document.querySelector('#about')
about.addEventListener('beforeinput', (event) => {
  event.preventDefault()
  sent.about =
    (sent.about ?? '') + (event.inputType === 'insertParagraph' ? '\n' : (event.data ?? ''))
  about.innerText = sent.about
})
about.onblur = () => (about.innerText = sent.about ?? '')
document.querySelector('#cv').onclick = () => document.querySelector('#f1').click()
document.querySelector('#marks').onclick = () => document.querySelector('#f2').click()
for (const [id, name] of [
  ['f1', 'cv'],
  ['f2', 'marks'],
])
  document.querySelector(`#${id}`).onchange = ({ target }) => {
    sent[name] = target.files[0].name
    document.querySelector(`#${name}`).textContent = `已选择 ${sent[name]}`
    target.value = ''
  }
document.querySelector('#more').onchange = ({ target }) => (sent.more = target.value)
