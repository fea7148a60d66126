/** Makes an element; an array among the children is spread out. */
export function make(tag, properties = {}, ...children) {
  const element = document.createElement(tag)
  for (const [name, value] of Object.entries(properties)) {
    if (value === undefined || value === false) continue
    if (typeof value === 'function') element.addEventListener(name, value)
    else element.setAttribute(name, value === true ? '' : value)
  }
  element.append(...children.flat())
  return element
}

const hidden = (name) => make('input', { type: 'hidden', name })

function set(input, value) {
  input.value = value
  input.dispatchEvent(new Event('change', { bubbles: true }))
}

/** A list that opens under its box; some libraries put it at the end of the page instead. */
function menu({ name, label, options }, { box, place }) {
  const input = hidden(name)
  const opener = box(label)
  let list = null
  const close = () => {
    list?.remove()
    list = null
    opener.setAttribute('aria-expanded', 'false')
  }
  opener.addEventListener('click', () => {
    if (list) {
      close()
      return
    }
    const items = options.map((text) =>
      make(
        'li',
        {
          role: 'option',
          click: () => {
            set(input, text)
            if ('value' in opener && opener.localName === 'input') opener.value = text
            else opener.textContent = text
            close()
          },
        },
        text,
      ),
    )
    list = make('ul', { role: 'listbox', class: 'popup', 'aria-label': label }, items)
    opener.setAttribute('aria-expanded', 'true')
    place(opener, list)
  })
  return [input, opener]
}

/** A month of days to choose from. */
function calendar({ name, label }) {
  const input = hidden(name)
  const opener = make('button', { type: 'button', class: 'box', 'aria-label': label }, '选择日期')
  const popup = make('div', { class: 'popup', hidden: true })
  const month = new Date()
  month.setDate(1)
  const draw = () => {
    const [year, at] = [month.getFullYear(), month.getMonth()]
    const turn = (by) => () => {
      month.setMonth(at + by)
      draw()
    }
    const days = Array.from({ length: new Date(year, at + 1, 0).getDate() }, (_, day) => {
      const date = [year, at + 1, day + 1].map((part) => String(part).padStart(2, '0')).join('-')
      const choose = () => {
        set(input, date)
        opener.textContent = date
        popup.hidden = true
      }
      return make('button', { type: 'button', 'aria-label': date, click: choose }, day + 1)
    })
    popup.replaceChildren(
      make('button', { type: 'button', class: 'second', click: turn(-1) }, '上个月'),
      ` ${year} 年 ${at + 1} 月 `,
      make('button', { type: 'button', class: 'second', click: turn(1) }, '下个月'),
      make('div', { class: 'days' }, days),
    )
  }
  opener.addEventListener('click', () => {
    popup.hidden = !popup.hidden
    draw()
  })
  return [input, opener, popup]
}

function statement({ name, label }) {
  const input = hidden(name)
  addEventListener('message', ({ origin, data }) => {
    if (origin === location.origin) set(input, data.agreed ? '同意' : '')
  })
  return [input, make('iframe', { src: '/statement', title: label })]
}

const native = {
  text: ({ name, type = 'text' }, more = {}) => make('input', { name, type, ...more }),
  long: ({ name }, more = {}) => make('textarea', { name, rows: '4', ...more }),
  date: ({ name }, more = {}) => make('input', { name, type: 'date', ...more }),
  list: ({ name, options }, more = {}) =>
    make(
      'select',
      { name, ...more },
      make('option', { value: '' }, '请选择'),
      options.map((text, at) => make('option', { value: `${at + 1}` }, text)),
    ),
  file: ({ name }, more = {}) =>
    make('input', { name, type: 'file', accept: '.pdf,.doc,.docx', ...more }),
}

/** Labels, native fields and lists in place. */
const plain = (field) => {
  const { kind, name, label, options, required } = field
  const title = required ? `${label} *` : label
  if (native[kind]) return make('label', {}, title, native[kind](field))
  const custom = {
    menu: () =>
      menu(field, {
        box: () =>
          make(
            'button',
            { type: 'button', class: 'box', 'aria-label': label, 'aria-haspopup': 'listbox' },
            '请选择',
          ),
        place: (opener, list) => opener.after(list),
      }),
    choice: () =>
      options.map((text) =>
        make(
          'label',
          { class: 'choice' },
          make('input', { type: 'radio', name, value: text }),
          text,
        ),
      ),
    calendar: () => calendar(field),
    statement: () => statement(field),
  }
  return make('div', { class: 'field', role: 'group', 'aria-label': label }, title, custom[kind]())
}

/** The way of component libraries: no labels, names that say nothing, lists at the end of the page. */
const component = (field) => {
  const { kind, name, label, options, required } = field
  const named = {
    placeholder: `请输入${label}`,
    id: `rc_${Math.random().toString(36).slice(2, 8)}`,
  }
  const typed = { ...field, kind: 'text' }
  const custom = {
    menu: () =>
      menu(field, {
        box: () =>
          make('input', { readonly: true, role: 'combobox', placeholder: `请选择${label}` }),
        place: (opener, list) => {
          const { left, bottom, width } = opener.getBoundingClientRect()
          list.style.cssText = `position:absolute;left:${left + scrollX}px;top:${bottom + scrollY}px;width:${width}px`
          document.body.append(list)
        },
      }),
    choice: () => {
      const input = hidden(name)
      const items = options.map((text) =>
        make(
          'span',
          {
            role: 'radio',
            tabindex: '0',
            'aria-checked': 'false',
            class: 'choice',
            click: ({ currentTarget }) => {
              for (const item of items) item.setAttribute('aria-checked', item === currentTarget)
              set(input, text)
            },
          },
          `○ ${text}`,
        ),
      )
      return [input, ...items]
    },
    date: () => native.text(typed, { ...named, placeholder: `${label}，如 2004-05-20` }),
    calendar: () => native.text(typed, { ...named, placeholder: `${label}，如 2027-07-01` }),
    statement: () => statement(field),
  }
  const content = custom[kind] ?? (() => native[kind](field, { ...named, 'aria-label': label }))
  return make(
    'section',
    { class: 'field' },
    make('div', {}, `${required ? '✱ ' : ''}${label}`),
    content(),
  )
}

export const skins = { plain, component }
