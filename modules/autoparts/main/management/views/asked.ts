/** Days of the shop, both included. */
export type Period = { start: string; end: string }

export const always: Period = { start: '1900-01-01', end: '2999-12-31' }

/** Capitals and accents don't count; "%" and "_" stand for any letters. */
export const holding = (text: string, columns: readonly string[]): string =>
  text
    ? `pdv_fold(${columns.map(column => `COALESCE(${column}, '')`).join(" || ' ' || ")}) LIKE '%' || @text || '%'`
    : 'TRUE'
