import type { Table } from '../../main/database/schema/table'
import { state } from '../../main/frame/state'

const oneTo = (count: number) =>
  `WITH RECURSIVE numbers (n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ${count})`

/** Copies of a table's newest record. What differs from copy to copy is an expression over its number `n`. */
export function multiply(table: Table, count: number, changes: Record<string, string>, from = 'numbers'): void {
  const columns = Object.keys(table.columns).filter(column => column !== 'id')
  const values = columns.map(column => changes[column] ?? `model.${column}`)
  const begun = Date.now()
  const { changes: made } = state.db
    .prepare(
      `${oneTo(count)} INSERT INTO ${table.name} (${columns})
       SELECT ${values} FROM ${from}, (SELECT * FROM ${table.name} ORDER BY id DESC LIMIT 1) model`,
    )
    .run()
  console.log(`${made} ${table.name}, ${((Date.now() - begun) / 1000).toFixed(1)} s`)
}
