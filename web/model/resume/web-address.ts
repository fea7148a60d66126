/** An address as people write it becomes one that leads somewhere: "github.com/xiaolan" lacks "https://". */
export function webAddress(written: string): string {
  const address = written.trim()
  // Digits after a colon are a port, unless a telephone number or a mail address begins there.
  const hasScheme = /^((tel|sms|mailto):|[a-z][a-z\d+-]*:(?!\d)|[/#])/i.test(address)
  return address === '' || hasScheme ? address : `https://${address}`
}
