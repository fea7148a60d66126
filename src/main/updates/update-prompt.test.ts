import { expect, test, vi } from 'vitest'
import type { AppWindow, Question } from '@/platform/shell'
import { createUpdatePrompt } from './update-prompt'

const question = (message: string): Question => ({
  message,
  buttons: ['是', '否'],
  cancelButton: 1,
})

test('dialogs come one after the other, and none while the client quits', async () => {
  const shown: string[] = []
  const answers: ((button: number | Error) => void)[] = []
  const window = { destroyed: false } as AppWindow
  let isClosing = false
  const ask = createUpdatePrompt({
    dialogs: {
      ask: (_window, { message }) => {
        shown.push(message)
        return new Promise((resolve, reject) => {
          answers.push((answer) => (answer instanceof Error ? reject(answer) : resolve(answer)))
        })
      },
    },
    window: () => window,
    isClosing: () => isClosing,
  })
  const first = ask(question('一'))
  const second = ask(question('二'))
  const third = ask(question('三'))
  await vi.waitFor(() => expect(shown).toEqual(['一']))
  answers[0]?.(new Error('no picture'))
  await expect(first).rejects.toThrow('no picture')
  await vi.waitFor(() => expect(shown).toEqual(['一', '二']))
  isClosing = true
  answers[1]?.(new Error('The page is gone'))
  expect([await second, await third, shown.length]).toEqual([1, 1, 2])
})
