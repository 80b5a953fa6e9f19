import { daysFromTo } from '../../../common/dates'
import { type Fields, idOf, isSet, numberOf, textOf } from '../../../common/fields'
import { noteStanding } from '../../../common/fiscal/standing'
import { defaultWorkShifts, type WorkShiftCode, workShiftCodes } from '../../../common/people/work-shifts'
import { isCreditReceiptRow, isOnlineSale, isRemoteSale, isSalePaid, lower } from '../../../common/selling/sale-record'
import { type SoldStep, soldObstacleHere } from '../../../common/selling/sale-steps'
import { moneyText } from '../../shell/kit/fields/money-text'
import type { NoticeType } from '../../shell/kit/notices/Notice'
import { formatShortDate, localIsoDate, todayLocal } from '../../shell/words/dates'
import { onlineApprovalLabel, orderStatusLabel } from '../../shell/words/orders/labels'
import { type FiscalBadge, fiscalBadge } from '../../shell/words/sale/fiscal-badge'
import { paymentMethodLabel, saleCreditName, statusLabel } from '../../shell/words/sale/labels'
import { onShopClock } from '../../shell/words/shop-clock'

/* What a line of the list says of a sale. */

export const saleNumberOf = ({ number, id }: Fields): string => textOf(number) || `#${textOf(id)}`

export const shiftOf = (code: string): string =>
  workShiftCodes.find(known => known === code) ? defaultWorkShifts[code as WorkShiftCode].label : code

/** Where it was made, for who looks after several registers: "Balcão • Caixa 02 • Tarde". */
export const placeOf = ({ device_name, register_code, work_shift }: Fields): string =>
  [
    textOf(device_name) || 'Este computador',
    textOf(register_code) && `Caixa ${textOf(register_code)}`,
    shiftOf(textOf(work_shift)),
  ]
    .filter(Boolean)
    .join(' • ')

/** Who sold it, and what kind of a sale it was where it was none over the counter. */
export function originOf(sale: Fields): string {
  if (isOnlineSale(sale)) return textOf(sale.fulfillment_label) || textOf(sale.payment_details) || 'Pedido online'
  const kind = isCreditReceiptRow(sale)
    ? 'Recebimento de cobrança'
    : sale.fulfillment_type === 'delivery'
      ? 'Entrega'
      : 'Venda presencial'
  return `${textOf(sale.operator_name) || 'Operador'} • ${kind}`
}

export const badgeOf = (sale: Fields): 'RECEBIMENTO' | 'ONLINE' | 'PDV' =>
  isCreditReceiptRow(sale) ? 'RECEBIMENTO' : isOnlineSale(sale) ? 'ONLINE' : 'PDV'

/** When it was made, as the shop's own clock showed it. */
function madeAt(sale: Fields): Date {
  const [date, time] = [textOf(sale.business_date), textOf(sale.business_time)]
  return date ? new Date(`${date}T${time || '12:00'}`) : onShopClock(textOf(sale.created_at))
}

/** "12/03/2026, 17:40:25" */
export function momentOf(sale: Fields): string {
  const at = madeAt(sale)
  return Number.isNaN(at.getTime()) ? '' : at.toLocaleString('pt-BR')
}

/** "hoje, 14:36", "ontem, 09:02", "12/03, 17:40"; with the year when it was another one. */
export function whenOf(sale: Fields, today = todayLocal()): string {
  const at = madeAt(sale)
  if (Number.isNaN(at.getTime())) return ''
  const day = localIsoDate(at)
  const ago = daysFromTo(day, today)
  const name = ago === 0 ? 'hoje' : ago === 1 ? 'ontem' : formatShortDate(day, day.slice(0, 4) !== today.slice(0, 4))
  return `${name}, ${at.toLocaleTimeString('pt-BR', { hour: '2-digit', minute: '2-digit' })}`
}

const isBooklet = (sale: Fields): boolean => isSet(sale.booklet_enabled) && idOf(sale.credit_sale_id) > 0
const pieces = (text: unknown, mark: string): number =>
  textOf(text)
    .split(mark)
    .filter(piece => piece.trim()).length

/** Amounts within stored sentences are written with a point. */
export const withComma = (text: string): string =>
  text.replace(/R\$ (-?\d+\.\d\d)\b/g, (_, sum) => `R$ ${moneyText(sum)}`)

type Payment = { label: string; details: string; forms: number; state: 'PAGO' | 'PENDENTE' | 'CANCELADO' }

export function paymentOf(sale: Fields): Payment {
  const state = isSalePaid(sale) ? 'PAGO' : isDebtCancelled(sale) ? 'CANCELADO' : 'PENDENTE'
  const label =
    saleCreditName(sale) === 'Boleto' && state !== 'CANCELADO'
      ? `Boleto ${state === 'PAGO' ? 'pago' : '• a receber'}`
      : isBooklet(sale) && state === 'PENDENTE'
        ? 'Carnê • a receber'
        : paymentMethodLabel(textOf(sale.payment_label) || sale.payment_method)
  if (isOnlineSale(sale)) return { label, details: '', forms: 1, state }
  const forms = Math.max(
    numberOf(sale.payment_count),
    pieces(sale.payment_details, '|'),
    pieces(sale.payment_label, '+'),
  )
  return { label, details: withComma(textOf(sale.payment_details)), forms, state }
}

/** "Subtotal 50,00 · Desconto −5,00"; empty without a discount. */
export function discountOf({ total, subtotal, discount }: Fields): string {
  const off = numberOf(discount)
  if (off <= 0) return ''
  return `Subtotal ${moneyText(numberOf(subtotal) || numberOf(total) + off)} · Desconto −${moneyText(off)}`
}

const isDebtCancelled = (sale: Fields): boolean => lower(sale.payment_status) === 'cancelled'

/** A sale on credit keeps its state for ever: what became of the debt says more. */
function debtStatusOf(sale: Fields): string {
  if (isSalePaid(sale)) return statusLabel('paid')
  return isDebtCancelled(sale) ? 'Cobrança cancelada' : statusLabel(sale.status)
}

export function saleStatusOf(sale: Fields): { text: string; tone: NoticeType } {
  const status = lower(sale.status)
  const fulfillment = sale.fulfillment || sale.fulfillment_type || sale.fulfillmentType
  const tone = ['cancelled', 'refunded'].includes(status)
    ? 'error'
    : ['created', 'awaiting_payment'].includes(status)
      ? 'warning'
      : 'success'
  if (['credit_receivable', 'imported_debt'].includes(status)) return { text: debtStatusOf(sale), tone }
  return { text: orderStatusLabel(status, fulfillment) ?? statusLabel(sale.status), tone }
}

/** How its note stands, and the figure that one looks for beside it. */
export function noteOf(sale: Fields, showsProfit: boolean): FiscalBadge & { below: string } {
  const badge = fiscalBadge(sale)
  if (isCreditReceiptRow(sale))
    return {
      ...badge,
      text: 'COMPROVANTE DE RECEBIMENTO',
      below: 'Baixa de parcela • vinculada à dívida original',
    }
  if (isOnlineSale(sale)) return { ...badge, below: `Aprovação: ${onlineApprovalLabel(sale.approval_status)}` }
  if (textOf(sale.fiscal_number)) return { ...badge, below: `Nota ${textOf(sale.fiscal_number)}` }
  return { ...badge, below: showsProfit ? `Lucro ${moneyText(sale.net_profit)}` : 'Venda concluída' }
}

/** The keys that stand under a sale. */
export function possibleWith(sale: Fields, isHostAdministrator: boolean) {
  const may = (step: SoldStep) => !soldObstacleHere(sale, step, isHostAdministrator)
  const { tone } = fiscalBadge(sale)
  // Another register's note is asked for in its details.
  const canHaveNote = !isRemoteSale(sale) && may('issue note') && noteStanding(sale.fiscal_status) !== 'cancelled'
  const retryNote = canHaveNote && isSet(sale.fiscal_requested) && ['danger', 'warning'].includes(tone)
  return {
    installments: isCreditReceiptRow(sale) && idOf(sale.customer_id) > 0,
    retryNote,
    issueNote: canHaveNote && tone !== 'success' && !retryNote,
    return: may('return goods'),
    cancel: may('cancel'),
  }
}
