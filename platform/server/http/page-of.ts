interface PageQuery {
  /** Counted from 1. */
  page: number
  pageSize: number
}

/** One page of a list, and how long the whole is. */
export const pageOf = <Item>(all: readonly Item[], { page, pageSize }: PageQuery) => ({
  items: all.slice((page - 1) * pageSize, page * pageSize),
  total: all.length,
  page,
  pageSize,
})
