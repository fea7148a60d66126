import { createServer } from 'node:http'
import { text } from 'node:stream/consumers'

/** One page with all that a form may have beside its fields: a captcha, rows of boxes, a list of its own, a promise. */
const page = `<!doctype html>
<html lang="zh-CN"><head><meta charset="utf-8" /><title>网申登记</title><style>
.row{margin:14px;display:flex;gap:12px;align-items:center}.row>b{width:110px;font-weight:400}
.pick{position:relative;display:flex;justify-content:space-between;border:1px solid #999;width:190px;padding:6px;cursor:pointer}
.pick i{border:5px solid transparent;border-top-color:#666;margin-top:5px}
.pick ul{position:absolute;left:0;top:100%;z-index:4;width:200px;margin:0;padding:0;background:#fff;border:1px solid #999;list-style:none}.pick li{padding:6px}
</style></head><body>
<h1>网申登记</h1>
<div class="row"><b>姓名 *</b><input id="name" /></div>
<div class="row"><b>手机号 *</b><input id="phone" /></div>
<div class="row"><b>最高学历 *</b><div class="pick" id="degree"><span>请选择</span><i></i></div></div>
<div class="row"><b>自我评价</b><textarea id="about"></textarea></div>
<div class="row"><b>外语证书</b><div>${['CET-4', 'TEM-8', '日语N1']
  .map((one) => `<label><input type="checkbox" name="papers" value="${one}" />${one}</label>`)
  .join(' ')}</div></div>
<div class="row"><label><input type="checkbox" id="punished" />受过纪律处分</label></div>
<div class="row"><b>简历附件 *</b><input type="file" id="resume" /></div>
<div class="row"><b>图形验证码 *</b><input id="captcha" /><span>7 3 9 1</span></div>
<div class="row"><label><input type="checkbox" id="agreed" />本人承诺以上内容属实</label></div>
<div class="row"><button type="button" id="send">提交申请</button><em></em></div>
<script>
const at = (id) => document.getElementById(id)
at('degree').onclick = ({ currentTarget: pick, target }) => {
  const list = pick.querySelector('ul')
  if (target.localName === 'li') pick.firstElementChild.textContent = target.textContent
  if (list) return list.remove()
  pick.insertAdjacentHTML('beforeend', '<ul><li>专科</li><li>本科</li><li>硕士</li></ul>')
}
// The site reads the name out of the file, and gets it wrong.
at('resume').onchange = () => setTimeout(() => (at('name').value = '个人简历'), 30)
at('send').onclick = async () => {
  const body = JSON.stringify({
    name: at('name').value,
    phone: at('phone').value,
    degree: at('degree').firstElementChild.textContent,
    about: at('about').value,
    papers: [...document.querySelectorAll('[name=papers]:checked')].map(({ value }) => value),
    punished: at('punished').checked,
    resume: at('resume').files[0]?.name ?? '',
    captcha: at('captcha').value,
    agreed: at('agreed').checked,
  })
  const { ok } = await fetch('/applications', { method: 'POST', body })
  if (ok) document.body.innerHTML = '<h1>投递成功</h1>'
  else document.querySelector('em').textContent = '验证码或承诺有误'
}
</script></body></html>`

/** A site that writes over what was filled in, and says no word about it. */
export async function startCarelessSite() {
  /** @type {{ [field: string]: unknown }[]} */
  const applications = []
  const server = createServer(async (request, response) => {
    response.setHeader('content-type', 'text/html; charset=utf-8')
    if (request.method !== 'POST') {
      response.end(page)
      return
    }
    const application = JSON.parse(await text(request))
    const isRight = application.captcha === '7391' && application.agreed
    if (isRight) applications.push(application)
    response.writeHead(isRight ? 200 : 400).end()
  })
  await new Promise((resolve) => void server.listen(0, '127.0.0.1', () => resolve(undefined)))
  const bound = server.address()
  return {
    applications,
    address: `http://127.0.0.1:${typeof bound === 'object' ? bound?.port : ''}`,
    stop() {
      server.closeAllConnections()
      server.close()
    },
  }
}
