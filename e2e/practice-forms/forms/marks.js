// A questionnaire that listens at its form alone: tables of choices whose circles are links without a word, in a real
// table and in rows of boxes; boxes of which the last one asks for words of one's own; stars that are signs of a font;
// a scale by hand, whose number stands beside it; numbers within a sentence; the least and the most.
const sent = {}
window.answers = () => sent
const levels = ['不会', '了解', '熟练']
const circle = (name, level) =>
  `<a class="dot ${sent[name] === level ? 'full' : ''}" data-name=${name} data-level=${level}></a>`
const parts = {
  table: () =>
    `<table><tr><th></th>${levels.map((one) => `<th>${one}</th>`).join('')}</tr>
${['制图', '剪辑'].map((name) => `<tr><td>${name}</td>${levels.map((one) => `<td>${circle(name, one)}</td>`).join('')}</tr>`).join('')}</table>`,
  rows: () =>
    `<div class=r><i></i>${levels.map((one) => `<i>${one}</i>`).join('')}</div>
${['写作', '演讲'].map((name) => `<div class=r><i>${name}</i>${levels.map((one) => `<i>${circle(name, one)}</i>`).join('')}</div>`).join('')}`,
  stars: () =>
    [1, 2, 3, 4, 5]
      .map((one) => `<b class=${one <= sent.stars ? 'lit' : 'dim'} data-star=${one}>★</b>`)
      .join(''),
}
const box = (name) =>
  `<div class=c data-box=${name}><span><input type=checkbox hidden><u></u></span><div>${name}</div>${name === '其他' ? '<input id=own>' : ''}</div>`
document.body.innerHTML = `<style>.dot{display:inline-block;width:16px;height:16px;border:1px solid #888;border-radius:50%;cursor:pointer}.full{background:#273}td{border-top:1px solid #ddd}td,th{padding:8px 20px;text-align:center}.r{display:flex}.r i{width:90px;text-align:center;font-style:normal;padding:6px}[data-star]{font-size:26px;color:#ccc;cursor:pointer}.lit{color:#f90}.c{display:flex;width:320px;padding:7px;border:1px solid #ddd;cursor:pointer}.c u{display:block;width:14px;height:14px;border:1px solid #777;margin-right:8px}.c.sel u{background:#273}.bar{position:relative;width:300px;height:30px;cursor:pointer}.bar b{position:absolute;left:0;right:0;top:12px;height:6px;background:#ddd}.bar i{position:absolute;top:4px;width:22px;height:22px;margin-left:-11px;border-radius:50%;background:#273}.bar em{position:absolute;left:330px;white-space:nowrap}</style>
<form><h4>软件</h4><div id=table></div><h4>表达</h4><div id=rows></div><h4>沟通能力评分</h4><div id=stars></div>
<h4>证书</h4><div>${['英语四级', '计算机二级', '驾驶证', '其他'].map(box).join('')}</div>
<h4>到岗天数</h4><div class=bar><b></b><i style="left:0"></i><em> 天</em></div>
<h4>排名</h4><p>第 <input name=place size=3> 名，共 <input name=all size=3> 人</p>
<div><label>期望日薪（元）</label> <input name=least placeholder=最低 size=6> - <input name=most placeholder=最高 size=6></div>
<p><label>来源</label> <select name=source><option value=''>请选择<option>官网<option>其他</select> <input name=told hidden></p></form>`
const draw = () => {
  for (const [id, part] of Object.entries(parts)) document.getElementById(id).innerHTML = part()
}
draw()
const form = document.querySelector('form')
const boxes = new Map()
const noteBoxes = () =>
  (sent.boxes = [...boxes].map(([name, own]) => (own ? `${name}：${own}` : name)))
form.onclick = ({ target }) => {
  const { name, level, star } = target.dataset
  if (level) sent[name] = level
  if (star) sent.stars = Number(star)
  if (level || star) return draw()
  const row = target.closest('[data-box]')
  if (!row || target.id === 'own') return undefined
  if (!boxes.delete(row.dataset.box)) boxes.set(row.dataset.box, '')
  row.classList.toggle('sel', boxes.has(row.dataset.box))
  row.querySelector('input').checked = boxes.has(row.dataset.box)
  return noteBoxes()
}
form.oninput = ({ target }) => {
  if (target.id !== 'own') sent[target.name] = target.value
  else {
    boxes.set('其他', target.value)
    noteBoxes()
  }
}
form.source.onchange = () => {
  sent.source = form.source.value
  form.told.hidden = sent.source !== '其他'
}
form.onpointerdown = ({ target, clientX }) => {
  const bar = target.closest('.bar')
  if (!bar) return
  const { x, width } = bar.getBoundingClientRect()
  sent.days = 1 + Math.round(Math.max(0, Math.min(1, (clientX - x) / width)) * 5)
  bar.querySelector('i').style.left = `${(sent.days - 1) * 20}%`
  bar.querySelector('em').textContent = `${sent.days} 天`
}
