declare module '*?raw' {
  const text: string
  export default text
}

declare module '*.png?inline' {
  const dataUrl: string
  export default dataUrl
}
