import { make, skins } from './controls.js'
import { steps } from './fields.js'

const root = document.querySelector('#application')
const skin = skins[root.dataset.skin]
const fields = steps.flatMap((step) => step.fields)
const titles = [...steps.map(({ title }) => title), '确认并提交']

const marks = titles.map((title) => make('li', {}, title))
const problem = make('p', { class: 'problem', role: 'alert' })
const summary = make('dl')
const back = make(
  'button',
  { type: 'button', class: 'second', click: () => show(at - 1) },
  '上一步',
)
const next = make('button', { type: 'button', click: () => missing() || show(at + 1) }, '下一步')
const submit = make(
  'button',
  { type: 'submit', click: () => navigator.sendBeacon('/submit-clicks') },
  '提交申请',
)
const sections = [...steps.map((step) => make('div', {}, step.fields.map(skin))), summary]
const form = make(
  'form',
  { method: 'post', enctype: 'multipart/form-data', novalidate: true },
  make('ol', { class: 'steps' }, marks),
  sections,
  problem,
  back,
  next,
  submit,
)
let at = 0

function valueOf({ name, options, kind }) {
  const value = new FormData(form).get(name)
  if (value instanceof File) return value.name
  return kind === 'list' && value ? options[value - 1] : (value ?? '')
}

/** Names what the shown step still lacks. */
function missing() {
  const left = steps[at].fields.filter((field) => field.required && !valueOf(field))
  problem.textContent = left.length ? `请填写：${left.map(({ label }) => label).join('、')}` : ''
  return left.length > 0
}

function show(step) {
  at = step
  problem.textContent = ''
  const isLast = at === steps.length
  for (const [place, section] of sections.entries()) section.hidden = place !== at
  for (const [place, mark] of marks.entries()) mark.toggleAttribute('aria-current', place === at)
  back.hidden = at === 0
  next.hidden = isLast
  submit.hidden = !isLast
  if (!isLast) return
  summary.replaceChildren(
    ...fields.flatMap((field) => [
      make('dt', {}, field.label),
      make('dd', {}, valueOf(field) || '未填写'),
    ]),
  )
}

root.replaceWith(form)
show(0)
