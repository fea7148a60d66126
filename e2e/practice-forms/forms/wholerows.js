// A phone's rows that listen as a whole and do nothing; their choices and switches listen for themselves.
const sent = { sex: '', size: '', shifts: ['中班'], moves: false, home: true }
window.answers = () => sent
document.body.innerHTML = `<style>body{margin:0;width:390px}.row{display:flex;align-items:center;padding:14px;background:#fff;border-bottom:1px solid #eee}.row>b{width:130px;font-weight:400}.row>div{flex:1;display:flex;gap:14px}.one{display:flex;gap:6px}.one svg{width:16px;height:16px;border:1px solid #999;border-radius:8px;box-sizing:border-box}.one.picked svg{border:5px solid #2a5}.pill span{display:block;padding:6px 18px;background:#eee}.pill .pill--active{background:#fff;color:#2a5}.track{width:36px;height:20px;border-radius:10px;background:#ccc;margin-left:auto;cursor:pointer}.track p{width:14px;height:14px;border-radius:7px;background:#fff;margin:0;transform:translate(3px,3px)}.track.lit{background:#2a5}.track.lit p{transform:translate(19px,3px)}</style>
<div class=row><b>到岗日期</b><div>请选择</div><svg width=8 height=8></svg></div>
<div class=row><b>性别</b><div data-name=sex>${['男', '女'].map((one) => `<div class=one><svg></svg><div>${one}</div></div>`).join('')}</div></div>
<div class=row><b>可排班次</b><div data-name=shifts>${['早班', '中班', '晚班'].map((one) => `<div class=one><svg></svg><div>${one}</div></div>`).join('')}</div></div>
<div class=row><b>工服尺码</b><div data-name=size>${['S', 'M', 'L'].map((one) => `<div class=pill><span>${one}</span></div>`).join('')}</div></div>
<div class=row><b>接受跨店调动</b><div><div class=track id=moves><p></p></div></div></div>
<div class=row><b>需要安排住宿</b><div><div class="track lit" id=home><p></p></div></div></div>`
for (const row of document.querySelectorAll('.row')) row.addEventListener('click', () => {})
for (const group of document.querySelectorAll('[data-name]')) {
  const { name } = group.dataset
  const draw = () => {
    for (const one of group.children) {
      const isOn = sent[name].includes(one.textContent) && sent[name] !== ''
      one.classList.toggle('picked', isOn && one.matches('.one'))
      one.querySelector('span')?.classList.toggle('pill--active', isOn)
    }
  }
  for (const one of group.children) {
    one.addEventListener('click', () => {
      const said = one.textContent
      const others = name === 'shifts' && sent.shifts.filter((other) => other !== said)
      sent[name] = !others ? said : others.length < sent.shifts.length ? others : [...others, said]
      draw()
    })
  }
  draw()
}
for (const name of ['moves', 'home']) {
  const track = document.getElementById(name)
  track.addEventListener('click', () => (sent[name] = track.classList.toggle('lit')))
}
