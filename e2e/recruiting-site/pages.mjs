const titleOf = (/** @type {string} */ id) => `校招职位 ${Number(id) || 1}`

/** @param {string} title @param {string} body */
const page = (title, body) => `<!doctype html>
<html lang="zh-CN">
  <head>
    <meta charset="utf-8" />
    <meta name="viewport" content="width=device-width, initial-scale=1" />
    <title>${title} - 示例企业校园招聘</title>
    <link rel="stylesheet" href="/site.css" />
  </head>
  <body>
    <header><a href="/jobs/1">示例企业</a><span>校园招聘</span></header>
    <main>${body}</main>
    <footer>示例网站，用来试用投递，不会联系任何人。</footer>
  </body>
</html>`

export const job = (/** @type {string} */ id) =>
  page(
    titleOf(id),
    `<h1>${titleOf(id)}</h1>
    <p class="quiet">上海 / 杭州 · 15–25K · 招聘中</p>
    <h2>岗位职责</h2>
    <p>与产品、设计一起把想法变成用户每天都在用的功能，并对质量负责。</p>
    <h2>任职要求</h2>
    <ul><li>本科及以上学历，2027 年毕业</li><li>有扎实的基础，愿意沟通，乐于钻研</li></ul>
    <a class="button" href="/apply/${Number(id) || 1}">申请这个职位</a>`,
  )

export const login = (/** @type {string} */ next, problem = '') =>
  page(
    '登录',
    `<h1>登录后继续</h1>
    <form method="post" action="/login?next=${next}">
      ${problem && `<p class="problem" role="alert">${problem}</p>`}
      <label>手机号<input name="phone" type="tel" autocomplete="tel" required /></label>
      <label>密码<input name="password" type="password" required /></label>
      <label>图形验证码<input name="captcha" inputmode="numeric" autocomplete="off" required /></label>
      <img src="/captcha.svg" alt="图形验证码" width="120" height="44" />
      <button>登录</button>
    </form>
    <p class="quiet">任何手机号和至少 6 位的密码都可以登录。</p>`,
  )

/** @param {string} next @param {string} by @param {string} to @param {string} problem */
export const codeLogin = (next, by, to, problem) => {
  const contact = by === 'sms' ? '手机号' : '邮箱'
  return page(
    '登录',
    `<h1>验证码登录</h1>
    <form method="post" action="/login?next=${next}">
      ${problem && `<p class="problem" role="alert">${problem}</p>`}
      <label>${contact}<input name="to" value="${escaped(to)}" required /></label>
      <label>验证码<input name="code" inputmode="numeric" autocomplete="one-time-code" required /></label>
      <button type="button" class="second" onclick="
        fetch('/send-code', { method: 'POST', body: new FormData(this.form) })
          .then(({ ok }) => (this.textContent = ok ? '重新发送验证码' : '请先填写${contact}'))
      ">获取验证码</button>
      <button>登录</button>
    </form>`,
  )
}

export const escaped = (/** @type {string} */ text) =>
  text.replaceAll(/[&<>"]/g, (letter) => `&#${letter.codePointAt(0)};`)

/** Its button belongs to no form, and the site says what is wrong in a window of the browser's. */
export const looseLogin = (/** @type {string} */ next) =>
  page(
    '登录',
    `<h1>手机登录</h1>
    <label>手机号<input id="to" /></label>
    <label>验证码<input id="code" maxlength="6" /></label>
    <input type="button" id="get" value="获取验证码" />
    <input type="button" id="go" value="登 录" />
    <script>
      const typed = () => {
        const all = new FormData()
        for (const name of ['to', 'code']) all.set(name, document.getElementById(name).value)
        return { method: 'POST', body: all }
      }
      get.onclick = async () => {
        await fetch('/send-code', typed())
        alert('验证码已发送，请注意查收！')
      }
      go.onclick = async () => {
        const { redirected, url } = await fetch('/login?next=${next}', typed())
        if (redirected) location.href = url
        else alert('验证码不正确，请重新填写！')
      }
    </script>`,
  )

/** @param {string} id @param {number} gap @param {string} [problem] */
export const verify = (id, gap, problem = '') =>
  page(
    '安全验证',
    `<h1>安全验证</h1>
    ${problem && `<p class="problem" role="alert">${problem}</p>`}
    <form method="post" action="/verify?next=/apply/${id}" class="puzzle" aria-label="拼图验证">
      <p>拖动滑块，把拼图移到缺口处，再点确认。</p>
      <div class="picture"><i class="gap" style="left: ${gap}%"></i><i class="piece"></i></div>
      <input type="range" name="place" min="0" max="86" step="0.5" value="0" aria-label="滑块"
        oninput="document.querySelector('.piece').style.left = this.value + '%'" />
      <button>确认</button>
    </form>`,
  )

export const apply = (/** @type {string} */ id, /** @type {string} */ skin) =>
  page(
    `申请${titleOf(id)}`,
    `<h1>申请${titleOf(id)}</h1>
    <div id="application" data-skin="${skin === 'component' ? skin : 'plain'}"></div>
    <script type="module" src="/wizard.js"></script>`,
  )

export const applyInFrame = (/** @type {string} */ id) =>
  page(
    `申请${titleOf(id)}`,
    `<h1>申请${titleOf(id)}</h1>
    <iframe src="/form/${id}?step=0" width="100%" height="520" title="申请表"></iframe>`,
  )

/** Stands in a frame of its own, as employers' legal texts do. */
export const statement = () => `<!doctype html>
<html lang="zh-CN"><head><meta charset="utf-8" /><link rel="stylesheet" href="/site.css" /></head>
  <body class="framed">
    <p>我承诺所填内容真实，并同意示例企业为招聘目的使用这些信息。</p>
    <label class="choice"><input type="checkbox"
      onchange="parent.postMessage({ agreed: this.checked }, location.origin)" />我已阅读并同意</label>
  </body>
</html>`

export const done = () =>
  page('申请成功', `<h1>申请已收到</h1><p>我们会在两周内通过短信告诉你结果。</p>`)

export const missing = () => page('找不到页面', `<h1>找不到这个页面</h1>`)

/** @param {string} digits */
export const captcha = (digits) => `<svg xmlns="http://www.w3.org/2000/svg" width="120" height="44">
  <rect width="120" height="44" fill="#eef2f0" />
  ${Array.from(digits)
    .map((digit, at) => {
      const x = 14 + at * 26
      const turn = ((Number(digit) * 7 + at * 11) % 40) - 20
      return `<text x="${x}" y="31" font-size="26" font-family="monospace" fill="#24594a"
        transform="rotate(${turn} ${x + 8} 22)">${digit}</text>`
    })
    .join('')}
  <path d="M4 30 Q40 4 70 28 T118 14" stroke="#7fa597" fill="none" />
</svg>`
