/** An address as people write it becomes one that leads somewhere: "github.com/xiaolan" lacks "https://". */
export function webAddress(written: string): string {
  const address = written.trim()
  const hasScheme = /^([a-z][a-z\d+-]*:(?!\d)|[/#])/i.test(address)
  return address === '' || hasScheme ? address : `https://${address}`
}
