import { randomBytes } from 'node:crypto'
import { textOf } from '../../../common/fields'
import { digitsOf } from '../../../common/text'
import { codeIdentity, ownersOf } from '../../catalog/codes/identity'
import { statement } from '../../database/statements'
import { businessDate } from '../../frame/clock'
import { state } from '../../frame/state'

const longestSku = 60
const mostTries = 100_000

/** A free internal code for goods that come into the catalog with an invoice: the supplier's own, if nobody has it. */
export function allocateIncomingSku(preferred: unknown, supplierId: unknown): string {
  const base = textOf(preferred).slice(0, longestSku)
  const isFree = (code: string) => ownersOf(codeIdentity(code)).length === 0
  if (base && isFree(base)) return base
  const tag = textOf(supplierId)
    .replace(/[^A-Za-z0-9]/g, '')
    .slice(0, 16)
  for (let n = 1; n <= mostTries; n++) {
    const ending = `-F${tag || 'NF'}-${n}`
    const code = `${(base || 'NF').slice(0, longestSku - ending.length)}${ending}`
    if (isFree(code)) return code
  }
  throw new Error('Não foi possível reservar um código interno exclusivo para este item da nota.')
}

/** By which people find an entry again: its day and the end of its access key. */
export function createPurchaseInvoiceImportCode(accessKey: string, invoiceNumber: string, importedAt: string): string {
  const day = digitsOf(businessDate(importedAt)) || digitsOf(businessDate())
  const tail =
    digitsOf(accessKey).slice(-8) ||
    invoiceNumber
      .replace(/[^A-Za-z0-9]/g, '')
      .toUpperCase()
      .slice(-10) ||
    randomBytes(4).toString('hex').toUpperCase()
  const base = `NF-${day}-${tail}`.slice(0, 80)
  const taken = statement(
    state.db,
    "SELECT 1 FROM purchase_invoices WHERE import_code = ? AND trim(COALESCE(import_code,''))<>''",
  )
  let code = base
  for (let n = 2; taken.get(code); n++) code = `${base}-${n}`
  return code
}
