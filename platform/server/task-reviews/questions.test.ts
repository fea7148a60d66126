import { expect, it } from 'vitest'
import { questionsFor } from './questions'

it("asks others for facts, and never for the user's consent", () => {
  const options = (...labels: string[]) => labels.map((label) => ({ label }))
  const asked = [
    { id: 'city', question: '「现居城市」应该怎么填？' },
    { id: 'move', question: '「是否接受调剂」应该怎么填？', options: options('是', '否') },
    { id: 'terms', question: '「美域：我同意」是否同意？', options: options('同意', '不同意') },
    { id: 'truth', question: '能否声明以上内容属实？' },
    {
      id: 'ask-1',
      question: '要修改档案里的「电子邮箱」吗？',
      options: options('改为新的', '保持原样'),
    },
  ]
  expect(questionsFor([], [], asked)).toMatchObject([
    { label: '现居城市' },
    { label: '是否接受调剂' },
  ])
})
