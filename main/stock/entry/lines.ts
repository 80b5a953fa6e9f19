import { calendarDay, isShopDay } from '../../../common/dates'
import { idOf, textOf, writtenNumber } from '../../../common/fields'
import { type JsonRecord, recordOf } from '../../../common/json'
import { soundAmount } from '../../../common/money'
import { decimals } from '../../../common/pricing/rounding'
import type { StockEntryLine } from './types'

/** Reads what is to be received, line by line. The order of the fields is part of what an entry is recognised by. */
export function stockEntryLines(entries: unknown): StockEntryLine[] {
  if (!Array.isArray(entries) || !entries.length) throw new Error('Selecione ao menos um produto.')
  const received = new Set<string>()
  return entries.map(entry => {
    const line = lineOf(recordOf(entry))
    const goods = `${line.productId}:${line.variantId ?? 0}`
    if (received.has(goods))
      throw new Error(
        'O mesmo produto ou variação aparece duas vezes nesta entrada. Mantenha uma linha por opção; nenhum estoque foi alterado.',
      )
    received.add(goods)
    return line
  })
}

function lineOf(entry: JsonRecord): StockEntryLine {
  const productId = Number(entry.productId ?? entry.id)
  const quantity = decimals(figure(entry.quantity), 6)
  const unitCost = figure(entry.unitCost ?? entry.cost ?? 0)
  if (!Number.isSafeInteger(productId) || productId <= 0 || quantity <= 0 || !(unitCost >= 0))
    throw new Error('Confira as quantidades e os custos: nenhum item desta entrada foi registrado.')
  const variantId = Number(entry.variantId ?? 0)
  if (!Number.isSafeInteger(variantId) || variantId < 0) throw new Error('Variação inválida. Atualize a seleção.')
  return {
    productId,
    ...balanceShown(entry),
    ...(variantId && { variantId }),
    quantity: soundAmount(quantity),
    unitCost: soundAmount(unitCost),
    supplierId: idOf(entry.supplierId) || null,
    supplierName: shortText(entry.supplierName),
    lotCode: shortText(entry.lotCode ?? entry.lote),
    purchaseDate: lotDay(entry.purchaseDate ?? entry.dataCompra),
    expirationDate: lotDay(entry.expirationDate ?? entry.validade),
    notes: shortText(entry.notes ?? entry.note),
  }
}

/** When a lot was bought, or how long it keeps; empty where nobody says so. */
export function lotDay(value: unknown): string {
  const text = shortText(value)
  if (text && !isShopDay(calendarDay(text))) throw new Error('Confira as datas: o ano deve ficar entre 2000 e 2100.')
  return text
}

function balanceShown({ expectedStock, expectedUnit }: JsonRecord) {
  if (expectedStock === undefined || expectedStock === null) return {}
  const balance = figure(expectedStock)
  if (!Number.isFinite(balance)) throw new Error('Saldo conferido inválido. Atualize a conferência.')
  return { expectedStock: decimals(balance, 6), expectedUnit: shortText(expectedUnit) }
}

/** A number, typed or not. What cannot be read is none, and not 0. */
export const figure = (value: unknown): number =>
  typeof value === 'string' ? writtenNumber(value) : typeof value === 'number' ? value : Number.NaN

/** Lists, papers and every later movement carry these texts along. */
const longestText = 500

export function shortText(value: unknown): string {
  const text = textOf(value)
  if (text.length > longestText)
    throw new Error(`Lote, fornecedor e observação podem ter até ${longestText} caracteres. Resuma o texto.`)
  return text
}
