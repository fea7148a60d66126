// Stands in a frame of another site.
document.body.innerHTML = `<label>测评账号 <input></label>`
document.querySelector('input').onchange = ({ target }) =>
  top.postMessage({ account: target.value }, '*')
