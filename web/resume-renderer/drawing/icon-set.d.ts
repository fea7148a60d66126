/** Every icon's markup by its name, drawn on a grid of 256 by 256. The build gathers them. */
declare module 'virtual:resume-icons' {
  const icons: Readonly<Record<string, string>>
  export default icons
}
