import { type Fields, idOf, numberOf, textOf } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { hasPermission } from '../../../common/people/roles'
import { isMeterProduct, isWeightProduct } from '../../../common/pricing/catalog-price'
import { decimals } from '../../../common/pricing/rounding'
import { applyItemSurcharge } from '../../../common/pricing/surcharge'
import { isReturnableSaleCharge } from '../../../common/selling/line-kinds'
import type { CartLine } from '../../../common/selling/sale'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { emptySaleDraft } from '../drafts'
import { focusSearch } from '../focus-search'
import { isMeasured, MAX_QUANTITY, parseGramsInput, parseMillimetresInput, parsePieces, tooMany } from '../measures'
import { cartRests } from '../payments/paying'
import { forgetRequestId } from '../request-ids'
import { pos, setCart, setPos, updateDraft } from '../state'
import { enoughStock, linesRest } from './add-to-cart'
import { applyManualPrice, priceCartLine } from './price-line'
import { withReturnableLines } from './returnable-lines'

/** The key by which the screen names a line. */
export const keyOfLine = (line: CartLine): string =>
  line.line_key || `${line.id}:${line.variant_id ?? ''}:${line.fraction_mode ?? ''}`

const matches = (line: CartLine, key: string) => keyOfLine(line) === key || String(line.id) === key

const warn = (message: string): true => {
  notify(message, 'warning')
  return true
}

/** Prices must not move under a payment that has begun. */
function paymentBegan(what: string): boolean {
  const begun = cartRests() || numberOf(pos().tablePartialSummary?.paid) > 0.009
  return begun && warn(`Confira o pagamento em andamento antes de alterar o ${what}.`)
}

/** Stores the cart with one line changed; a price that cannot be worked out this minute changes nothing. */
function change(key: string, edit: (line: CartLine) => CartLine | null): boolean {
  const { activeTabId, draft } = pos()
  try {
    const next = draft.cart.flatMap(line => (matches(line, key) ? (edit(line) ?? []) : line))
    setCart(withReturnableLines(next))
  } catch (failure) {
    notify(errorMessage(failure, 'Não foi possível alterar o item.'), 'error')
    return false
  }
  setPos({ touchedLine: { tabId: activeTabId, lineKey: key, at: Date.now() } })
  return true
}

const wholeOrMeasured = (line: Fields, quantity: number) =>
  isMeasured(line) ? Math.max(0.001, decimals(quantity, 3)) : Math.max(1, Math.trunc(quantity))

export function stepCartQuantity(key: string, direction: 1 | -1): void {
  if (linesRest()) return
  const line = pos().draft.cart.find(known => matches(known, key))
  if (!line) return
  if (isReturnableSaleCharge(line)) return void warn('A quantidade do vasilhame acompanha o produto principal.')
  const quantity = line.quantity + direction * (isMeasured(line) ? 0.1 : 1)
  if (quantity <= 0.0000001) removeCartItem(line)
  else if (mayBecome(line, quantity)) change(key, known => priceCartLine(known, wholeOrMeasured(known, quantity)))
  focusSearch()
}

const mayBecome = (line: CartLine, quantity: number): boolean =>
  quantity < line.quantity ? !partlyPaid(line) : enoughStock(line, line, quantity - line.quantity)

const quantityHints = {
  weight: 'Digite o peso em gramas. Exemplo: 100 para 100 g ou 1000 para 1 kg.',
  length: 'Digite o comprimento em milímetros. Exemplo: 1500 para 1,5 m.',
  count: 'Digite uma quantidade maior que zero.',
}

/** The quantity as it was typed; the answer is the quantity that the line has now. */
export function setCartQuantity(key: string, text: string): number {
  const line = pos().draft.cart.find(known => matches(known, key))
  if (!line) return 1
  const before = line.quantity || 1
  if (linesRest()) return before
  if (isReturnableSaleCharge(line)) {
    warn('A quantidade do vasilhame acompanha o produto principal.')
    return before
  }
  const kind = isWeightProduct(line) ? 'weight' : isMeterProduct(line) ? 'length' : 'count'
  const value =
    kind === 'weight' ? parseGramsInput(text) : kind === 'length' ? parseMillimetresInput(text) : parsePieces(text)
  focusSearch()
  if (!(value > 0) || value > MAX_QUANTITY) {
    notify(value > 0 ? tooMany : quantityHints[kind], 'error')
    return before
  }
  const quantity = wholeOrMeasured(line, value)
  if (!mayBecome(line, quantity)) return before
  return change(key, known => priceCartLine(known, quantity)) ? quantity : before
}

export function toggleItemSurcharge(key: string): void {
  if (paymentBegan('acréscimo') || linesRest()) return
  change(key, line => applyItemSurcharge(line, !line.product_surcharge_applied))
}

const unlike = () => Math.random().toString(36).slice(2, 8).padEnd(6, '0')

/** "Sem cebola": what the kitchen reads under the dish. The same dish ordered without it is a line of its own. */
export function noteItem(key: string, text: string): void {
  const notes = text.trim().slice(0, 200)
  const line = pos().draft.cart.find(known => matches(known, key))
  if (linesRest() || !line || notes === textOf(line.notes)) return
  const own = pos().draft.tableId ? keyOfLine(line) : `${keyOfLine(line)}:note:${unlike()}`
  if (change(key, known => ({ ...known, notes, line_key: own })))
    setPos({ touchedLine: { tabId: pos().activeTabId, lineKey: own, at: Date.now() } })
}

export const mayChangePrices = (): boolean => hasPermission(pos().operator, 'pos_price_edit')

export function changeItemPrice(key: string, value: unknown): void {
  if (paymentBegan('preço') || linesRest()) return
  const line = pos().draft.cart.find(known => matches(known, key))
  if (line && isReturnableSaleCharge(line))
    return void warn('O valor do vasilhame vem do produto vinculado no cadastro.')
  const price = Number(value)
  const refusal = !mayChangePrices()
    ? 'Este funcionário não possui a função Alterar preço no caixa.'
    : !Number.isFinite(price) || price < 0
      ? 'Informe um valor de produto válido.'
      : !line
        ? 'Não foi possível localizar este item no carrinho.'
        : line.product_surcharge_applied && roundCurrency(price) === 0
          ? 'O preço base com acréscimo deve ser maior que zero.'
          : ''
  if (refusal) notify(refusal, 'error')
  else change(key, known => applyManualPrice(known, roundCurrency(price), pos().operator?.id))
}

/** A table's guest has paid for it ahead: none of it leaves the bill. */
function partlyPaid(line: CartLine): boolean {
  const items = pos().tablePartialSummary?.items as Fields[] | undefined
  const id = idOf(line.table_item_id)
  const paid = numberOf(items?.find(item => id > 0 && idOf(item.id ?? item.table_item_id) === id)?.paid_amount)
  return (
    textOf(pos().draft.tableId) !== '' &&
    paid > 0.009 &&
    warn('Este item já tem um pagamento recebido. Confira o recebimento antes de retirá-lo.')
  )
}

/**
 * Whatever an emptied tab sells next is another sale, also when the storing of this one was never confirmed. At the counter
 * it is another customer's, too, whose note must not name the last one; a bill, a quote or a delivery stays somebody's.
 */
function sellAnew(): void {
  const { activeTabId, draft, source } = pos()
  const { tableId, fulfillmentType, vehicleContext } = draft
  forgetRequestId(activeTabId)
  if (tableId || source || ['delivery', 'pickup'].includes(fulfillmentType)) {
    updateDraft({ startedAt: new Date().toISOString() })
    return
  }
  // The car stands above the sale, and is looked for once: its next part takes the place of this one.
  updateDraft({ ...emptySaleDraft(), vehicleContext })
}

export function removeCartItem(line: CartLine | undefined): void {
  if (linesRest() || !line) return
  if (isReturnableSaleCharge(line)) return void warn('Remova o produto principal para retirar também o vasilhame.')
  if (partlyPaid(line)) return
  const key = keyOfLine(line)
  if (!change(key, known => (keyOfLine(known) === key ? null : known))) return
  if (pos().draft.tableId) updateDraft({ tableSavePending: true })
  if (!pos().draft.cart.length) sellAnew()
  notify('Item removido do carrinho.')
  focusSearch()
}
