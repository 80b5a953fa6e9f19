/* The product lists of the selling screen: what stays on the screen while the next answer is on its way. */

export type ProductListState<Row> = {
  rows: Row[]
  total: number
  page: number
  loaded: boolean
  loading: boolean
  error: string
  queryKey: string
  /** What was looked for is a code: there is its product alone. */
  exact?: boolean
}

/** Keeps the same rows object, and the same state, when an answer brings nothing new: nothing is drawn again. */
export function mergePageResult<Row>(
  previous: ProductListState<Row>,
  next: ProductListState<Row>,
  signature: (rows: readonly Row[]) => string,
): ProductListState<Row> {
  const sameRows = signature(previous.rows) === signature(next.rows)
  const settled = previous.loaded && !previous.loading && !previous.error && previous.queryKey === next.queryKey
  if (sameRows && settled && previous.total === next.total && previous.page === next.page) return previous
  return { ...next, rows: sameRows ? previous.rows : next.rows, loading: false, loaded: true, error: '' }
}

/** The list that a change of query leaves behind until its answer comes. */
export function filterFavoriteRows<Row extends { favorite?: unknown }>(
  state: ProductListState<Row>,
  queryKey: string,
  favoritesOnly: boolean,
): ProductListState<Row> {
  const favorites = favoritesOnly ? state.rows.filter(row => Number(row.favorite) === 1) : state.rows
  const rows = favorites.length === state.rows.length ? state.rows : favorites
  const loading = !state.loaded || state.queryKey !== queryKey
  if (rows === state.rows && loading === state.loading && queryKey === state.queryKey) return state
  return { ...state, rows, loading, error: '', queryKey }
}

type CartLine = { id?: unknown; quantity?: unknown; stock_multiplier?: unknown }

/** How much of each product the sale takes from the stock. */
export function productQuantityMap(lines: readonly CartLine[]): Map<number, number> {
  const quantities = new Map<number, number>()
  for (const line of lines) {
    const id = Number(line.id)
    const taken = (Number(line.quantity) || 0) * Math.max(0.000001, Number(line.stock_multiplier) || 1)
    quantities.set(id, (quantities.get(id) ?? 0) + taken)
  }
  return quantities
}
