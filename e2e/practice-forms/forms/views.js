// An app of views: a row leads to a list of its own and back, and everything is drawn anew each time.
const sent = {}
window.answers = () => sent
const rows = {
  people: ['民族', ['汉族', '满族', '回族']],
  degree: ['最高学历', ['大专', '本科', '硕士']],
  from: ['开始时间'],
  to: ['结束时间'],
}
const style = `<style>.row{display:flex;justify-content:space-between;padding:14px;border-bottom:1px solid #eee;width:360px}.row s{text-decoration:none;color:#999}details{width:360px;padding:14px}summary{list-style:none}details div{padding:6px}.m span{display:inline-block;width:80px;padding:8px}</style>`
function home() {
  document.body.innerHTML = `${style}<h3>个人信息</h3>${Object.entries(rows)
    .map(
      ([id, [name]]) =>
        `<div class=row data-id=${id}><b>${String(name)}</b><s>${String(sent[id] ?? '请选择')} ›</s></div>`,
    )
    .join(
      '',
    )}<details><summary>政治面貌：<u>${sent.party ?? '请选择'}</u></summary><div>共青团员</div><div>中共党员</div></details>`
  for (const row of document.querySelectorAll('.row'))
    row.onclick = () => setTimeout(choose, 200, row.dataset.id)
  for (const one of document.querySelectorAll('details div'))
    one.onclick = () => {
      sent.party = one.textContent
      home()
    }
}
let year = 2026
function choose(id) {
  const [name, options] = rows[id]
  const months = Array.from({ length: 12 }, (_, at) => `<span>${at + 1}月</span>`).join('')
  document.body.innerHTML = options
    ? `${style}<h3>‹ 选择${name}</h3>${options.map((one) => `<div class=row>${one}</div>`).join('')}`
    : `${style}<h3>选择${name}</h3><p><a>«</a> <b>${year}年</b> <a>»</a></p><div class=m>${months}</div>`
  for (const [at, arrow] of document.querySelectorAll('a').entries())
    arrow.onclick = () => {
      year += at * 2 - 1
      choose(id)
    }
  for (const one of document.querySelectorAll('.row, .m span'))
    one.onclick = () => {
      sent[id] = options
        ? one.textContent
        : `${year}-${String(parseInt(one.textContent, 10)).padStart(2, '0')}`
      setTimeout(home, 200)
    }
}
home()
