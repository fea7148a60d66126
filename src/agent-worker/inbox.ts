/** The main process stops waiting after 30 seconds and keeps the message for the next turn. */
const DECIDE_WITHIN = 25_000

interface Letter {
  text: string
  settle: (taken: boolean) => void
}

/** Messages that reach a running turn. Each is told whether the turn has really taken it in. */
export function createInbox(onArrival: () => void = () => {}) {
  let letters: Letter[] = []
  let closed = false

  return {
    offer: (text: string) =>
      new Promise<boolean>((resolve) => {
        const letter: Letter = {
          text,
          settle: (taken) => {
            clearTimeout(timer)
            letters = letters.filter((one) => one !== letter)
            resolve(taken)
          },
        }
        const timer = setTimeout(() => letter.settle(false), DECIDE_WITHIN)
        letters.push(letter)
        if (closed) letter.settle(false)
        else onArrival()
      }),
    hasMail: () => letters.length > 0,
    take(): string[] {
      const taken = letters
      for (const { settle } of taken) settle(true)
      return taken.map(({ text }) => text)
    },
    close() {
      closed = true
      for (const { settle } of letters) settle(false)
    },
  }
}

export type Inbox = ReturnType<typeof createInbox>
