import { expect, it } from 'vitest'
import { createPressAnswer } from './press-answer'
import { PageView } from './view'

const field = (ref: string, name: string) => ({ ref, role: 'textbox', name })
const text = (name: string) => ({ role: '', name })
const button = { ref: '9', role: 'button', name: '写完了' }

const page = (...nodes: object[]) =>
  PageView.parse({
    url: 'https://jobs.example/',
    title: '',
    openedAt: 1,
    isReady: true,
    isDrawn: true,
    nodes: [...nodes, button],
  })

const [name, mail] = [field('1', '姓名'), field('2', '邮箱')]
const form = page(text('报名表'), name, text('写真名'), mail)
const head = '\n点击「写完了」以后还是这一页，网页说：'

function answerTo(now: PageView, said = '') {
  const answer = createPressAnswer()
  answer.tell(form)
  answer.note(form, '9')
  if (said) answer.noteSaid(said)
  return answer.tell(now)
}

it.each([
  ['beside a field', [name, text('写真名'), mail, text('必填')], '- [2] 必填'],
  ['above the form', [text('请写邮箱'), name, text('写真名'), mail], '- 请写邮箱'],
  ['nothing', [name, text('写真名'), mail, text('草稿已保存')], ''],
])('tells what a site says to a press: %s', (_, nodes, said) => {
  expect(answerTo(page(text('报名表'), ...nodes))).toBe(head + (said && `\n${said}`))
})

it('tells what was gone before anybody looked, and of a fault that stood there before', () => {
  expect(answerTo(form, '邮箱还空着')).toBe(`${head}\n- 邮箱还空着`)
  const answer = createPressAnswer()
  const wrong = page(name, mail, text('邮箱格式不正确'))
  answer.tell(wrong)
  answer.note(wrong, '9')
  expect(answer.tell(wrong)).toBe(`${head}\n- [2] 邮箱格式不正确`)
})

it('tells nothing of the entries in a list that say what was in the fields', () => {
  const [school, major] = [field('1', '学校'), field('2', '专业')]
  const answer = createPressAnswer()
  answer.tell(page(school, major))
  answer.note(page({ ...school, value: '江州大学' }, { ...major, value: '会计' }), '9')
  const entry = text('江州大学 · 会计')
  expect(answer.tell(page(entry, school, major))).toBe(head)
  answer.note(page(entry, { ...school, value: '海棠学院' }, major), '9')
  const says = [entry, text('海棠学院'), text('江州大学已经有了')]
  expect(answer.tell(page(...says, school, major))).toBe(`${head}\n- 江州大学已经有了`)
})

it('tells nothing of a part that has closed over its answers', () => {
  const answer = createPressAnswer()
  const open = page({ ...name, value: '林一舟' }, mail, field('3', '自我评价'))
  answer.tell(open)
  answer.note(open, '9')
  const closed = [text('姓名'), text('林一舟'), text('邮箱'), field('3', '自我评价')]
  expect(answer.tell(page(...closed))).toBe(head)
})

it('tells nothing once a press has led on, or something else was done', () => {
  expect(answerTo(page(field('3', '毕业学校'), text('必填')))).toBe('')
  const answer = createPressAnswer()
  answer.note(form, '9')
  answer.note(form, undefined)
  expect(answer.tell(form)).toBe('')
})
