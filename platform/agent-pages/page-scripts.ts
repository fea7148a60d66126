/** The one function of a script for pages, as an expression. */
export const maker = (source: string) =>
  `(() => {${source.replace(/^export default /m, 'return ')}})()`
