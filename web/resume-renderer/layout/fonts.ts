/** One font face as the layout engine takes it. */
export interface LoadedFont {
  family: string
  /** 100, 200, … 900 */
  weight: number
  italic: boolean
  /** A data address. */
  src: string
}
