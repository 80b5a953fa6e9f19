import { idOf, numberOf } from '../../../common/fields'
import { foldSearchText } from '../../../common/text'
import { bareNumbers, numberSought } from '../../customers/schema'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import type { SupplierPage, SupplierRow } from './types'

/** Who can be bought from: neither out of use nor archived. */
export const usable = "COALESCE(active, 1) <> 0 AND COALESCE(deleted_at, '') = ''"

const searchedText =
  "pdv_fold(concat_ws(' ', name, document, phone, whatsapp, email, corporate_name, contact_name, id))"

export type SupplierSearch = { search?: unknown; page?: unknown; pageSize?: unknown; selectedId?: unknown }

/** Suppliers to choose from, page by page, and the one who is chosen now. */
export function searchSupplierPicker({ search, page, pageSize, selectedId }: SupplierSearch = {}): SupplierPage {
  const { db } = state
  const size = Math.min(100, Math.max(10, Math.trunc(numberOf(pageSize)) || 40))
  const text = foldSearchText(search).slice(0, 200).trim()
  const words = text ? text.split(/\s+/) : []
  const digits = numberSought(text)
  const found = [
    words.map(() => `instr(${searchedText}, ?) > 0`).join(' AND ') || '1',
    ...(digits ? [`instr(${bareNumbers}, ?) > 0`] : []),
  ].join(' OR ')
  const matching = `FROM suppliers WHERE ${usable} AND (${found})`
  const sought = digits ? [...words, digits] : words

  const total = statement<{ total: number }>(db, `SELECT count(*) AS total ${matching}`).get(...sought)!.total
  const pages = Math.max(1, Math.ceil(total / size))
  const shown = Math.min(pages, Math.max(1, Math.trunc(numberOf(page)) || 1))
  const rows = statement<SupplierRow>(db, `SELECT * ${matching} ORDER BY pdv_fold(name), id LIMIT ? OFFSET ?`).all(
    ...sought,
    size,
    (shown - 1) * size,
  )
  return { rows, total, page: shown, pages, pageSize: size, selected: chosen(idOf(selectedId)) }
}

/** Also one who is out of use: the form that names him goes on doing so. */
const chosen = (id: number): SupplierRow | null =>
  (id &&
    statement<SupplierRow>(state.db, "SELECT * FROM suppliers WHERE id = ? AND COALESCE(deleted_at, '') = ''").get(
      id,
    )) ||
  null
