/** A module for pages with all that it imports, as an expression (see `tools/in-page-scripts.mjs`). */
declare module '*?in-page' {
  const expression: string
  export default expression
}
