import { escaped } from './pages.mjs'

/**
 * The form of an older site: each step is a page of the server's, in a frame, and has the same address.
 * @typedef {{ [name: string]: string }} Fields
 * @typedef {{ name: string, label: string, type?: string, options?: string[], isRequired?: boolean }} Field
 */

/** @type {{ title: string, fields: Field[] }[]} */
const steps = [
  {
    title: '基本信息',
    fields: [
      { name: 'name', label: '姓　　名', isRequired: true },
      { name: 'phone', label: '手机号码', isRequired: true },
      { name: 'email', label: '电子邮箱', isRequired: true },
    ],
  },
  {
    title: '教育经历',
    fields: [
      { name: 'school', label: '毕业院校', isRequired: true },
      { name: 'major', label: '所学专业', isRequired: true },
      { name: 'degree', label: '最高学历', options: ['专科', '本科', '硕士', '博士'] },
    ],
  },
  { title: '实习经历', fields: [{ name: 'company', label: '实习单位' }] },
  { title: '自我评价', fields: [{ name: 'about', label: '自我评价', type: 'long' }] },
  {
    title: '附件',
    fields: [{ name: 'resume', label: '简历附件', type: 'file', isRequired: true }],
  },
]

/** @param {Field} field @param {string} value */
function control({ name, type, options }, value) {
  const option = (/** @type {string} */ one) => `<option${one === value ? ' selected' : ''}>${one}`
  if (options)
    return `<select name="${name}"><option value="">--请选择--${options.map(option).join('')}</select>`
  if (type === 'long') return `<textarea name="${name}" rows="4">${escaped(value)}</textarea>`
  if (type === 'file') return `<input type="file" name="${name}"> ${escaped(value)}`
  return `<input type="text" name="${name}" value="${escaped(value)}">`
}

const framed = (/** @type {string} */ body) => `<!doctype html><html lang="zh-CN">
<meta charset="utf-8"><link rel="stylesheet" href="/site.css"><body class="framed">
<table><tr>${[...steps.map(({ title }) => title), '核对提交'].map((title, at) => `<td>${at + 1}.${title}`).join('')}</table>
${body}</body></html>`

/** @param {number} at @param {Fields} draft @param {string} [notice] */
function stepPage(at, draft, notice = '') {
  const rows = steps[at]?.fields.map(
    (field) =>
      `<tr><td>${field.isRequired ? '<font color="red">*</font>' : ''}${field.label}：<td>${control(field, draft[field.name] ?? '')}`,
  )
  return framed(`<form method="post" enctype="multipart/form-data"><input type="hidden" name="step" value="${at}">
<table>${rows?.join('')}</table>
<input type="submit" name="op" value="保存草稿"> <input type="submit" name="op" value="下一步"></form>
${notice && `<script>alert(${JSON.stringify(notice)})</script>`}`)
}

/** @param {string} job @param {Fields} draft */
const review = (job, draft) =>
  framed(`<h3>请核对申请信息</h3><table>${steps
    .flatMap(({ fields }) => fields)
    .map(({ name, label }) => `<tr><td>${label}：<td>${escaped(draft[name] ?? '')}`)
    .join('')}</table>
<form method="post" action="/form/${job}/submit" onsubmit="return confirm('提交后不能修改，确定提交吗？')">
<a href="/form/${job}?step=0">返回修改</a> <input type="submit" value="提交申请"></form>`)

/** @param {string} job @param {URLSearchParams} asked @param {Fields} draft */
export const showStep = (job, asked, draft) => {
  const at = Number(asked.get('step'))
  return at < steps.length ? stepPage(at, draft) : review(job, draft)
}

/**
 * Keeps what was sent, and answers the next step, or the same one with what it lacks.
 * @param {string} job @param {Fields} sent @param {Fields} draft
 */
export function takeStep(job, { step = '', op = '', ...fields }, draft) {
  // A file that was sent before need not be chosen again.
  for (const [name, value] of Object.entries(fields))
    if (value || name !== 'resume') draft[name] = value
  const at = Number(step)
  if (op !== '下一步') return { body: stepPage(at, draft, '保存成功！') }
  const missing = steps[at]?.fields.find(({ name, isRequired }) => isRequired && !draft[name])
  if (missing) return { body: stepPage(at, draft, `${missing.label.replace(/　/g, '')}不能为空！`) }
  return { to: `/form/${job}?step=${at + 1}` }
}
