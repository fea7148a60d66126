// What a form holds by now stands there in words: as cards and table rows with their own buttons or signs,
// as a part that is opened to change it, and as words before the field that they were entered in.
const sent = { tags: ['Vue'], schools: [['云山大学', '软件工程', '本科']] }
window.answers = () => sent
document.body.innerHTML = `<style>.f{margin:14px;display:flex;gap:6px}.f>label{width:110px}.e{cursor:pointer;color:#26c}.ent{border:1px solid #ddd;padding:8px;display:flow-root}.ent .op{float:right}.box{border:1px solid #999;padding:4px;display:flex;gap:6px;cursor:text;width:300px}.box input{border:0;outline:0}.t{background:#eee}.t u{cursor:pointer}.dot{display:inline-block;width:16px;height:16px;background:#ccc;cursor:pointer}td,th{border:1px solid #ccc;padding:4px 8px}</style>
<header>校园招聘 <a href=#>我的申请</a></header>
<section><div><h3 style="display:inline">个人信息</h3> <span class=e>修改</span></div><div><p>姓名：林一舟</p><p>手机：13800138000</p></div></section>
<section><h3>教育经历 <a class=e id=add>+ 添加</a></h3><small>请从最高学历开始填写</small><div id=schools></div></section>
<section><h3>实习经历</h3><table><tr><th>单位名称</th><th>岗位</th><th>操作</th></tr><tr><td>云山科技</td><td>前端实习生</td><td><a href=#>修改</a> <a href=#>删除</a></td></tr></table></section>
<section><h3>获奖情况</h3><ul><li>一等奖学金 <i class="dot icon-edit"></i><i class="dot icon-delete"></i></li><li>优秀学生干部 <i class="dot icon-edit"></i><i class="dot icon-delete"></i></li></ul></section>
<section><h3>其他</h3><div class=f><label>技能标签</label><div class=box><span id=tags></span><input id=tag placeholder=输入后按回车添加></div></div>
<div class=f><label>期望城市</label><input id=city></div></section><div id=edit></div>`

const get = (id) => document.getElementById(id)
const row = ([name, ...more]) =>
  `<div class=ent><b>${name}</b> ${more.slice(0, 2).join(' ')}<span class=op><span class=e>编辑</span> <span class=e>删除</span></span></div>`
function draw() {
  get('schools').innerHTML = sent.schools.map(row).join('')
  get('tags').innerHTML = sent.tags.map((tag) => `<span class=t>${tag}<u>×</u></span>`).join(' ')
}
draw()
get('city').oninput = ({ target }) => (sent.city = target.value)
get('tag').onkeydown = (event) => {
  if (event.key !== 'Enter' || !event.target.value) return
  sent.tags.push(event.target.value)
  event.target.value = ''
  draw()
}
get('add').onclick = () => {
  const names = ['学校名称', '专业', '学历', '专业排名']
  get('edit').innerHTML =
    `<form>${names.map((name) => `<div class=f><label>${name}</label><input></div>`).join('')}<button>保存</button></form>`
  get('edit').firstElementChild.onsubmit = (event) => {
    event.preventDefault()
    sent.schools.push([...event.target.querySelectorAll('input')].map(({ value }) => value))
    get('edit').innerHTML = ''
    draw()
  }
}
