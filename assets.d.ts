declare module '*?inline' {
  const address: string
  export default address
}

declare module '*?raw' {
  const text: string
  export default text
}

/** A module for pages with all that it imports, as an expression (see `tools/in-page-scripts.mjs`). */
declare module '*?in-page' {
  const expression: string
  export default expression
}
