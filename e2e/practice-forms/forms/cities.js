// A cascade and a choice of several in dialogs, with their own confirmation; a choice shows only then.
const sent = {}
window.answers = () => sent
const places = {
  江南省: { 江州市: ['东湖区', '西山区'], 云山市: ['南城区'] },
  北河省: { 石桥市: ['桥东区', '桥西区'] },
}
document.body.innerHTML = `<style>.l{margin:20px}.l em{font-style:normal;display:inline-block;width:100px}.l span{border:1px solid #ccc;padding:4px 10px;display:inline-block;width:300px}.mask{position:fixed;inset:0;background:#0006}.win{position:fixed;left:120px;top:80px;width:560px;background:#fff;padding:14px}.cols{display:flex}.cols ul{width:170px;height:180px;overflow:auto;border:1px solid #eee;list-style:none;padding:0}.cols li{padding:6px}.cols li.cur{background:#def}.win footer{text-align:right}.win footer a{padding:6px 14px;background:#26c;color:#fff;margin:4px}.picked i{border:1px solid #26c;margin:4px}</style>
<div class=l><em>现居住地</em><span id=home>点击选择</span></div>
<div class=l><em>意向城市</em><span id=wish>最多选择 3 个城市</span></div>
<div class=l><em>期望行业</em><span id=trade>点击选择</span></div>`
const show = (title, inside, done) => {
  const root = document.createElement('div')
  root.innerHTML = `<div class=mask></div><div class=win><h4>${title}</h4>${inside}<footer><a class=no>取消</a><a class=ok>确定</a></footer></div>`
  setTimeout(() => document.body.append(root), 250)
  root.querySelector('.no').onclick = () => root.remove()
  root.querySelector('.ok').onclick = () => {
    if (done() !== false) root.remove()
  }
  return root
}
const list = (ul, texts, pick) => {
  ul.innerHTML = ''
  for (const text of texts) {
    const li = document.createElement('li')
    li.textContent = text
    li.onclick = () => {
      for (const one of ul.children) one.classList.toggle('cur', one === li)
      pick(text)
    }
    ul.append(li)
  }
}
document.querySelector('#home').onclick = () => {
  const chosen = []
  const root = show('请选择现居住地', '<div class=cols><ul></ul><ul></ul><ul></ul></div>', () => {
    if (chosen.length === 3)
      sent.home = document.querySelector('#home').textContent = chosen.join('-')
    return chosen.length === 3
  })
  const [one, two, three] = root.querySelectorAll('ul')
  list(one, Object.keys(places), (p) => {
    chosen.splice(0, 3, p)
    three.innerHTML = ''
    setTimeout(
      () =>
        list(two, Object.keys(places[p]), (c) => {
          chosen.splice(1, 2, c)
          setTimeout(() => list(three, places[p][c], (d) => chosen.splice(2, 1, d)), 300)
        }),
      300,
    )
  })
}
document.querySelector('#wish').onclick = () => {
  const chosen = new Set()
  const root = show(
    '选择城市（0/3）',
    '<div class=picked></div><div class=cols><ul></ul><ul></ul></div>',
    () => {
      sent.wish = [...chosen]
      document.querySelector('#wish').textContent = sent.wish.join('+')
    },
  )
  const [one, two] = root.querySelectorAll('ul')
  const cities = (p) =>
    list(two, Object.keys(places[p]), (c) => {
      if (!chosen.delete(c)) chosen.add(c)
      root.querySelector('.picked').innerHTML = [...chosen]
        .map((each) => `<i>${each} ×</i>`)
        .join('')
      root.querySelector('h4').textContent = `选择城市（${chosen.size}/3）`
    })
  list(one, Object.keys(places), cities)
  cities('江南省')
}
document.querySelector('#trade').onclick = () => {
  const root = show(
    '期望行业',
    '<p>互联网 <label><input type=checkbox value=电商>电商</label> <label><input type=checkbox value=游戏>游戏</label></p><p>金融 <label><input type=checkbox value=银行>银行</label> <label><input type=checkbox value=证券>证券</label></p>',
    () => {
      sent.trade = [...root.querySelectorAll(':checked')].map((one) => one.value)
      document.querySelector('#trade').textContent = sent.trade.join('/')
    },
  )
}
