import { inject, type InjectionKey, provide, type Ref, ref } from 'vue'

interface Board {
  /** Tells the cards of this board from those of any other */
  group: string
  dataType: string | undefined
  /** The column that the card in the air came from */
  draggedFrom: Ref<string | null>
}

const key: InjectionKey<Board> = Symbol('board')

export function provideBoard(group: string, dataType: string | undefined): Board {
  const board = { group, dataType, draggedFrom: ref(null) }
  provide(key, board)
  return board
}

export function useBoard(): Board {
  const board = inject(key)
  if (!board) throw new Error('A board column stands outside UiBoard')
  return board
}
