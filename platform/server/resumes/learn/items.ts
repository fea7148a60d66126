import type { Cell } from './made-line'

/** A piece of a list, and what its words name. */
export interface Item {
  text: string
  cells: Cell[]
}

export const unnamed = (text: string): Cell => ({ name: 'o', text })
export const named = (name: string, text: string): Item => ({ text, cells: [{ name, text }] })
export const behind = (one: Item, text: string, cell: Cell): Item => ({
  text: one.text + text,
  cells: [...one.cells, cell],
})
