/*
 * Puts sales whose requested document is 'nfse' on the way of a goods note, or takes their request
 * back. The marks on products and sale lines are corrected first, because the sorting of the sales
 * reads them. Sales with an authorized note are only counted; the others go to one of two helpers,
 * which change the sale and its queue entries together. At the end the settings for service notes
 * are switched off and the counts are written to the audit log.
 */
import { isValidCpfCnpj } from '../../../common/documents'
import { goodsDocument } from '../../../common/fiscal/routing'
import type { Db } from '../../database/connection'
import { fiscalRetryQueue } from '../../database/schema/sales'
import { statement } from '../../database/statements'
import { insertRow } from '../../database/write-row'
import { audit } from '../../frame/audit'
import { now } from '../../frame/clock'
import { getSetting, setSettings } from '../../frame/settings'

/*
 * An earlier version sent sales of goods on the way of service notes, where nobody issues anything. Once for each
 * database they are put right: goods get their note of goods, services none.
 */

const serviceWords = "('service', 'servico', 'serviço')"
const isService = (column: string) => `lower(trim(COALESCE(${column}, ''))) IN ${serviceWords}`
/**
 * A product without a type counts as goods: NULL and '' both become 'product' before the
 * comparison.
 */
const notService = `lower(trim(COALESCE(NULLIF(product_type, ''), 'product'))) NOT IN ${serviceWords}`

export function repairLegacyNfseRoutingV1072(db: Db) {
  const preferredDocumentType = goodsDocument(getSetting('fiscal_document_type'))
  // repairGoods has to run before routedSales is read. A line marked 'service' whose product has
  // an empty product_type counts as a service until its snapshot is rewritten to 'product'; read
  // earlier, its sale would lose its note.
  const result = {
    ok: true as const,
    ...repairGoods(db),
    convertedSales: 0,
    disabledServiceSales: 0,
    protectedAuthorizedSales: 0,
    preferredDocumentType,
  }
  for (const sale of statement<RoutedSale>(db, routedSales).all())
    if (sale.issued) result.protectedAuthorizedSales++
    else if (sale.fiscal_requested === 1 && sale.items > 0 && !sale.services) {
      // NF-e is taken only if it is the preferred model and the customer's document is valid;
      // otherwise the sale gets an NFC-e.
      const nfe = preferredDocumentType === 'nfe' && isValidCpfCnpj(sale.customer_document)
      askForGoodsNote(db, sale.id, nfe ? 'nfe' : 'nfce')
      result.convertedSales++
    } else {
      // Reached by sales that didn't ask for a note, have no lines or contain a service, so a
      // mixed sale of goods and services lands here too.
      letGo(db, sale.id)
      result.disabledServiceSales++
    }
  setSettings({
    nfse_enabled: '0',
    nfse_provider_mode: 'disabled',
    nfse_api_url: '',
    nfse_api_token: '',
    fiscal_document_type: preferredDocumentType,
  })
  const { repairedProducts, repairedSaleItems, convertedSales, disabledServiceSales, protectedAuthorizedSales } = result
  // The settings above are written on each run, but a run that changed and protected nothing
  // leaves no audit entry.
  if (repairedProducts || repairedSaleItems || convertedSales || disabledServiceSales || protectedAuthorizedSales)
    audit(null, 'fiscal.nfse_route_repair_v1072', result)
  return result
}

/** Products of goods that carry a service's mark, and their lines in sales. */
function repairGoods(db: Db): { repairedProducts: number; repairedSaleItems: number } {
  const products = statement(
    db,
    `UPDATE products SET fiscal_item_type = 'goods', updated_at = ? WHERE ${notService} AND ${isService('fiscal_item_type')}`,
  ).run(now())
  // Lines are chosen by the type of their product, not by their own snapshot; a line whose product
  // no longer exists stays as it is.
  const items = statement(
    db,
    `UPDATE sale_items SET product_type_snapshot = 'product', fiscal_item_type_snapshot = 'goods'
     WHERE (${isService('product_type_snapshot')} OR ${isService('fiscal_item_type_snapshot')})
       AND product_id IN (SELECT id FROM products WHERE ${notService})`,
  ).run()
  return { repairedProducts: products.changes, repairedSaleItems: items.changes }
}

type RoutedSale = {
  id: number
  fiscal_requested: number
  customer_document: string
  issued: 0 | 1
  items: number
  services: number
}

/**
 * The left joins keep sales without lines, with items and services at 0. The product's current
 * type goes before the line's snapshot, which counts only if the product is gone or has no type.
 */
const routedSales = `SELECT s.id, s.fiscal_requested, s.customer_document,
    EXISTS (SELECT 1 FROM fiscal_documents WHERE sale_id = s.id
      AND pdv_note_standing(status) = 'authorized') AS issued,
    count(i.id) AS items,
    COALESCE(sum(${isService("COALESCE(NULLIF(p.product_type, ''), NULLIF(i.product_type_snapshot, ''), 'product')")}), 0) AS services
  FROM sales s LEFT JOIN sale_items i ON i.sale_id = s.id LEFT JOIN products p ON p.id = i.product_id
  WHERE s.requested_document_type = 'nfse' GROUP BY s.id`

function askForGoodsNote(db: Db, saleId: number, type: 'nfe' | 'nfce'): void {
  const stamp = now()
  statement(db, 'UPDATE sales SET requested_document_type = ?, synced_at = NULL WHERE id = ?').run(type, saleId)
  // Old entries go first, whatever their state, so that the sale has exactly one, due at once.
  statement(db, 'DELETE FROM fiscal_retry_queue WHERE sale_id = ?').run(saleId)
  insertRow(db, fiscalRetryQueue, {
    sale_id: saleId,
    document_type: type,
    status: 'pending',
    next_attempt_at: stamp,
    last_error: `A versão anterior marcou esta venda de mercadorias como NFS-e. A rota foi corrigida para ${type === 'nfe' ? 'NF-e' : 'NFC-e'} e a nota será reprocessada com segurança.`,
    created_at: stamp,
    updated_at: stamp,
  })
}

function letGo(db: Db, saleId: number): void {
  statement(
    db,
    "UPDATE sales SET fiscal_requested = 0, requested_document_type = 'non_fiscal', synced_at = NULL WHERE id = ?",
  ).run(saleId)
  // Entries already issued keep their state; the others lose their next attempt.
  statement(
    db,
    `UPDATE fiscal_retry_queue SET status = 'not_requested', next_attempt_at = NULL, updated_at = ?,
       last_error = 'A venda contém serviço e não pode ser emitida como NFC-e/NF-e. Use o emissor municipal de NFS-e.'
     WHERE sale_id = ? AND status <> 'issued'`,
  ).run(now(), saleId)
}
