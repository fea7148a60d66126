// Old sites choose places in a window of the browser's own, which writes into the form behind it and closes itself.
// Its links have the numbers that the form's fields have in their own page.
const sent = { home: '', code: '', phone: '' }
window.answers = () => sent
document.body.innerHTML = `<p>籍贯 <input id=home readonly> <button type=button>选择</button></p><p>手机 <input id=phone></p>`
const get = (id) => document.getElementById(id)
const towns = { 江南省: ['江州市', '云溪市'], 北河省: ['北河市', '临渚市'] }
window.keep = (place, code) => {
  Object.assign(sent, { home: place, code })
  get('home').value = place
}
get('phone').oninput = ({ target }) => (sent.phone = target.value)
document.querySelector('button').onclick = () => {
  const chooser = window.open('', 'chooser', 'width=420,height=360')
  const show = (names, choose) => {
    chooser.document.body.innerHTML = names
      .map((name) => `<p><a href="javascript:;">${name}</a></p>`)
      .join('')
    for (const link of chooser.document.links) link.onclick = () => choose(link.textContent)
  }
  chooser.document.title = '选择籍贯'
  show(Object.keys(towns), (province) =>
    show(towns[province], (town) => {
      chooser.opener.keep(province + town, `${province.length}${towns[province].indexOf(town)}`)
      chooser.close()
    }),
  )
}
