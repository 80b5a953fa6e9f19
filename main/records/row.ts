import { soundAmount } from '../../common/money'
import { now } from '../frame/clock'
import { messageOf } from '../frame/failure'
import { boolInt } from '../frame/values'
import type { RecordTable } from './tables'

export type Row = Record<string, string | number | null>

/**
 * What is stored of the fields that a form sent. It sends back all that it was given, so what is no column of the table,
 * or none that a form may write, falls away.
 */
export function normalizeRow({ table, fields }: RecordTable, data: unknown, inserting: boolean): Row {
  if (!fields) return {}
  if (typeof data !== 'object' || data === null || Array.isArray(data))
    throw new Error('Os dados do cadastro são inválidos.')
  const given: Record<string, unknown> = { ...data }
  if ('active' in given) given.active = boolInt(given.active)

  const at = now()
  const row: Row = inserting ? { created_at: at, updated_at: at } : { updated_at: at }
  for (const column of fields)
    if (Object.hasOwn(given, column) && given[column] !== undefined)
      row[column] = storable(column, table.columns[column]!, given[column])
  return row
}

function storable(column: string, definition: string, value: unknown): string | number | null {
  const required = definition.includes('NOT NULL')
  if (definition.startsWith('TEXT')) {
    if (value === null) return required ? '' : null
    if (typeof value !== 'object') return String(value)
    if (!column.endsWith('_json')) throw new Error(`O campo “${column}” precisa ser um texto.`)
    return JSON.stringify(value)
  }
  if (value === null || value === '') return required ? 0 : null
  const number = typeof value === 'string' ? Number(value.trim().replace(',', '.')) : Number(value)
  if (typeof value === 'object' || !Number.isFinite(number))
    throw new Error(`O campo “${column}” precisa ser um número.`)
  return soundAmount(number)
}

const refusals: [RegExp, string][] = [
  [/^UNIQUE/i, 'Já existe um cadastro com este mesmo nome ou código.'],
  [/^NOT NULL|^CHECK/i, 'Confira os campos obrigatórios e tente novamente.'],
  [/^FOREIGN KEY/i, 'Este cadastro está em uso por outros registros. Nada foi alterado.'],
]

/** The database's own refusal, as the person at the form should read it. */
export function readableRefusal(error: unknown): unknown {
  const text = messageOf(error)
  const known = refusals.find(([constraint]) => constraint.test(text))
  return known ? new Error(known[1]) : error
}
