import { type Fields, idOf, numberOf } from '../../common/fields'
import { foldSearchText } from '../../common/text'
import { scheduleOperationalSync } from '../changes/schedule'
import { statement } from '../database/statements'
import { bumpDataRevision } from '../frame/data-revision'
import { state } from '../frame/state'
import { saveCheckoutCustomer } from '../sale/checkout-customer'
import type { CustomerRow } from './save'
import { bareNumbers, numberSought, searchedText } from './schema'

const selectable = "COALESCE(active, 1) <> 0 AND COALESCE(deleted_at, '') = ''"

export type CustomerSearch = { search?: unknown; page?: unknown; pageSize?: unknown }
type CustomerPage = { rows: CustomerRow[]; total: number; page: number; pages: number; pageSize: number }

/** Customers who can be chosen for a sale, page by page and by name. */
export function searchCustomerPicker({ search, page, pageSize }: CustomerSearch = {}): CustomerPage {
  const size = Math.min(100, Math.max(10, Math.trunc(numberOf(pageSize)) || 40))
  const text = foldSearchText(search).slice(0, 200).trim()
  const ids = text ? matching(text) : null
  const total =
    ids?.length ?? statement<number>(state.db, `SELECT COUNT(*) FROM customers WHERE ${selectable}`).pluck().get()!
  const pages = Math.max(1, Math.ceil(total / size))
  const shown = Math.min(pages, Math.max(1, Math.trunc(numberOf(page)) || 1))
  const from = (shown - 1) * size
  const rows = ids
    ? statement<CustomerRow>(
        state.db,
        'SELECT * FROM customers WHERE id IN (SELECT value FROM json_each(?)) ORDER BY pdv_fold(name), id',
      ).all(JSON.stringify(ids.slice(from, from + size)))
    : statement<CustomerRow>(
        state.db,
        `SELECT * FROM customers WHERE ${selectable} ORDER BY pdv_fold(name), id LIMIT ? OFFSET ?`,
      ).all(size, from)
  return { rows, total, page: shown, pages, pageSize: size }
}

/** Every word stands somewhere in the record; a number may also be typed with other marks than it is stored with. */
function matching(text: string): number[] {
  const digits = numberSought(text)
  const words = text.split(/\s+/)
  const contains = words.map(() => `instr(${searchedText}, ?) > 0`).join(' AND ')
  return statement<number>(
    state.db,
    `SELECT id FROM customers WHERE ${selectable} AND (${contains} OR (? <> '' AND instr(${bareNumbers}, ?) > 0))
     ORDER BY pdv_fold(name), id`,
  )
    .pluck()
    .all(...words, digits, digits) as number[]
}

/** The customer as stored now: whoever chose from a list that is a minute old gets today's record, or a refusal. */
export function checkoutCustomer({ id }: { id?: unknown } = {}): CustomerRow {
  const row = statement<CustomerRow>(state.db, `SELECT * FROM customers WHERE id = ? AND ${selectable}`).get(idOf(id))
  if (!row) throw new Error('Este cliente não está mais disponível. Selecione um cliente ativo novamente.')
  return row
}

/** A customer who was typed at the till. Terminals store their own; the Host hears of it. */
export function saveTypedCustomer(input: Fields): CustomerRow {
  if (!state.currentOperator) throw new Error('Entre como operador para salvar o cliente.')
  const stored = saveCheckoutCustomer(input ?? {})
  bumpDataRevision('customer-checkout')
  scheduleOperationalSync('do cadastro do cliente')
  return stored
}
