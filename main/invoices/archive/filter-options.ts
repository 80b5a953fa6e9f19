import { foldSearchText } from '../../../common/text'
import { holdsTerm } from '../../database/holds-term'
import { statement } from '../../database/statements'
import { state } from '../../frame/state'
import { clampWindowValue } from '../../frame/values'
import { broughtIn } from './columns'
import type { InvoiceFilterOption } from './types'

/** The imports by which products can be found again, the latest first. */
export function invoiceFilterOptions({ search, limit }: { search?: unknown; limit?: unknown } = {}) {
  const term = foldSearchText(search)
  const among = term
    ? `AND ${holdsTerm('i.import_code', 'i.number', 'i.access_key', 'i.issuer_name', '(SELECT name FROM suppliers WHERE id = i.supplier_id)')}`
    : ''
  const values = { most: limit === undefined ? 250 : clampWindowValue(limit, 20, 500), ...(term && { term }) }
  const links = (effect = '') =>
    `(SELECT count(*) FROM purchase_invoice_product_links WHERE purchase_invoice_id = i.id ${effect})`
  return statement<InvoiceFilterOption>(
    state.db,
    `SELECT i.id, i.import_code, i.imported_at, i.issue_date, i.number, i.series, i.access_key,
       COALESCE(s.name, NULLIF(i.issuer_name, ''), 'Fornecedor não informado') AS supplier_name,
       ${links()} AS product_count, ${links("AND effect = 'created'")} AS created_count,
       ${links("AND effect = 'updated'")} AS updated_count
     FROM (SELECT i.id FROM purchase_invoices i WHERE trim(COALESCE(i.import_code,'')) <> '' ${among}
         AND EXISTS (SELECT 1 FROM purchase_invoice_product_links WHERE purchase_invoice_id = i.id)
       ORDER BY ${broughtIn} DESC, i.id DESC LIMIT @most) AS chosen
     CROSS JOIN purchase_invoices i ON i.id = chosen.id LEFT JOIN suppliers s ON s.id = i.supplier_id
     ORDER BY ${broughtIn} DESC, i.id DESC`,
  ).all(values)
}
