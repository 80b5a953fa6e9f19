import type { IncomingInvoice, LineCharges } from '../../../common/purchasing/invoice'
import { amountOf, sumOf } from './values'
import type { XmlPiece } from './xml'

export const newTaxesOf = ({ ibs, cbs, selectiveTax }: LineCharges): number => sumOf([ibs, cbs, selectiveTax])

/**
 * What of IBS, CBS and selective tax is charged on top of `total`, which is as invoices had it before there were these
 * taxes. Through 2026 they were only written down. Where the file has no total that holds them, its bills say whether they
 * are to be paid, and without bills its year.
 */
export function chargedOnTop(
  file: XmlPiece,
  lines: readonly LineCharges[],
  { total, installments, issueDate }: Pick<IncomingInvoice, 'total' | 'installments' | 'issueDate'>,
): number {
  const newTotal = amountOf(file, 'vNFTot')
  if (newTotal && newTotal > total) return sumOf([newTotal, -total])
  const taxes = sumOf(lines.map(newTaxesOf))
  const billed = sumOf(installments.map(({ amount }) => amount))
  if (billed === sumOf([total, taxes])) return taxes
  return !newTotal && billed !== total && issueDate >= '2027' ? taxes : 0
}
