/*
 * Turns one kitchen order into a complete HTML page for a roll of 58 or 80 mm. kitchenTicketHtml
 * collects the blocks from top to bottom, drops the empty ones and sets the rest in a page with
 * the style from css. paymentLine words what is still due, and isPaid also decides which frame
 * stands around it. Names, notes and other texts of the order are escaped on their way in.
 */
import { currency } from '../../common/money'
import { onFirstUse } from '../../common/on-first-use'
import type { PaymentWords } from '../../common/selling/payment-kinds'
import { escapeHtml } from '../../common/text'
import { formatBusinessDateTime } from '../frame/clock'
import { getSetting } from '../frame/settings'
import type { KitchenItem, KitchenOrder } from './order'

export type RollWidth = '58' | '80'

/**
 * A fulfillment that is not listed is headed 'PEDIDO', unless the order has a table's name, which
 * goes first.
 */
const kinds: Record<string, string> = {
  pickup: 'RETIRADA',
  delivery: 'ENTREGA',
  table: 'MESA / COMANDA',
  in_store: 'BALCÃO',
}

/**
 * Codes with null have no words of their own here; paymentLine then shows the code itself.
 */
const methods: PaymentWords = {
  cash: 'Dinheiro',
  cash_on_delivery: 'Dinheiro',
  pix: 'Pix',
  manual_pix: 'Pix',
  debit: 'Cartão de débito',
  debit_card: 'Cartão de débito',
  credit: 'Cartão de crédito',
  credit_card: 'Cartão de crédito',
  card: 'Cartão',
  voucher: null,
  custom: null,
  pay_at_store: 'Pagar na loja',
  other: 'Outra forma',
}

/**
 * Compared in lower case, so 'PAID' counts as well. Any status outside these three is treated as
 * money still due.
 */
const isPaid = ({ paymentStatus }: KitchenOrder) =>
  ['paid', 'received', 'completed'].includes(paymentStatus.toLowerCase())

/** Whoever hands the food over reads here whether money is still due. */
export function paymentLine(order: KitchenOrder): string {
  // How the money was really collected goes before how it was meant to be paid.
  const code = order.paymentCollectedMethod || order.paymentMethod
  // Object.hasOwn keeps a code such as 'constructor' from finding something inherited. An unlisted
  // code is shown with spaces, 'bank_transfer' as 'bank transfer', and an empty one as 'Não
  // informada'.
  const method = (Object.hasOwn(methods, code) && methods[code]) || code.replaceAll('_', ' ') || 'Não informada'
  // The method is named only together with whoever collected the money; without that the line just
  // confirms the payment.
  if (isPaid(order))
    return order.paymentCollectedBy ? `PAGO • ${method} • ${order.paymentCollectedBy}` : 'PAGAMENTO CONFIRMADO'
  // Asks the planned method, not `code`. An unpaid order with 'cash_on_delivery' and nothing
  // collected reads 'COBRAR NA ENTREGA • Dinheiro', even without a timing.
  const atTheDoor = order.paymentTiming === 'at_delivery' || order.paymentMethod === 'cash_on_delivery'
  return atTheDoor ? `COBRAR NA ENTREGA • ${method}` : 'PAGAMENTO PENDENTE'
}

/**
 * At most three decimals, written the Brazilian way: 2 stays '2' and 1.25 becomes '1,25'. The
 * formatter is made once and then kept.
 */
const amounts = onFirstUse(() => new Intl.NumberFormat('pt-BR', { maximumFractionDigits: 3 }))

/** A block of the ticket; none where there is nothing to say. */
const block = (name: string, text: string, before = '') =>
  text && `<div class="${name}">${before}${escapeHtml(text)}</div>`

/**
 * `prices` must be the same here as in css: the grid has a third column only when it is set, and
 * without one the price would slip into the next row.
 */
const itemRow = (item: KitchenItem, prices: boolean) => `<div class="item">
<b class="quantity">${amounts().format(item.quantity)}x</b>
<div><b class="name">${escapeHtml(item.name)}</b>${block('item-notes', item.notes, 'OBS: ')}<small>${escapeHtml(item.unit)}</small></div>
${prices ? `<span class="price">${currency(item.total)}</span>` : ''}</div>`

/** What the kitchen reads from a distance: what, how many, how, and for whom. Nothing fiscal. */
export function kitchenTicketHtml(order: KitchenOrder, width: RollWidth): string {
  // Read once for the rows and the style, so that the two agree.
  const prices = getSetting('kitchen_show_prices') === '1'
  const { tableName, items } = order
  // The order of this list is the order on the paper. A part with nothing to say is an empty
  // string or false and is filtered out below.
  const body = [
    block('company', getSetting('company_name') || 'QuorvoOnline'),
    block('number', order.number),
    block('kind', tableName || (Object.hasOwn(kinds, order.fulfillment) && kinds[order.fulfillment]) || 'PEDIDO'),
    block('table', tableName),
    `<div class="origin"><span>${formatBusinessDateTime(order.createdAt)}</span><span>${order.source === 'online' ? 'ONLINE' : 'PDV LOCAL'}</span></div>`,
    `<div class="customer">${[order.customerName || 'Cliente', order.customerPhone, order.shippingAddress]
      .filter(Boolean)
      .map(line => `<div>${escapeHtml(line)}</div>`)
      .join('')}</div>`,
    block(isPaid(order) ? 'payment' : 'payment due', paymentLine(order)),
    ...items.map(item => itemRow(item, prices)),
    !items.length && '<p>Nenhum item detalhado recebido.</p>',
    block('notes', order.notes, 'OBSERVAÇÕES: '),
    `<footer>COZINHA • ${items.length} ITEM(NS)</footer>`,
  ]
  return `<!doctype html>
<html lang="pt-BR">
<head>
<meta charset="utf-8">
<title>Cozinha</title>
<style>${css(width, prices)}</style>
</head>
<body>
${body.filter(Boolean).join('\n')}
</body>
</html>`
}

/**
 * The body is the roll less the page's margin of 2 mm on either side: 58 - 4 = 54 and 80 - 4 = 76.
 * Colours stay black on white, so money still due is told by a double frame.
 */
const css = (width: RollWidth, prices: boolean) => `
@page { size: ${width}mm auto; margin: 2mm }
* { box-sizing: border-box }
body { width: ${width === '58' ? 54 : 76}mm; margin: 0; color: #000; background: #fff; font: 12px/1.25 Arial, Helvetica, sans-serif; overflow-wrap: anywhere }
.company, .number, .kind, .table, .payment, footer { text-align: center }
.company { font-size: 11px }
.number { font-size: 24px; font-weight: 900 }
.kind { margin: 4px 0; padding: 3px; border: 3px solid; font-size: 18px; font-weight: 800 }
.table { font-size: 22px; font-weight: 800 }
.origin { display: flex; justify-content: space-between; gap: 6px }
.origin > :last-child { text-align: right }
.customer { margin: 4px 0; padding: 4px 0; border: dashed; border-width: 1px 0; font-size: 15px; font-weight: 800 }
.payment { margin: 4px 0; padding: 4px; border: 4px solid; font-size: 15px; font-weight: 800 }
.due { border-style: double }
.item { display: grid; grid-template-columns: minmax(13mm, max-content) minmax(0, 1fr)${prices ? ' auto' : ''}; gap: 4px; padding: 5px 0; border-bottom: 1px dashed; break-inside: avoid }
.quantity { font-size: 22px; font-weight: 800; line-height: 1; white-space: nowrap }
.name { font-size: 16px }
.item-notes { margin: 3px 0; padding: 3px; border: 2px solid; font-size: 13px }
.price { white-space: nowrap }
small { display: block; font-size: 10px }
.notes { margin-top: 6px; padding: 4px; border: 3px solid; font-size: 14px; font-weight: 800; white-space: pre-line }
footer { margin-top: 6px; padding-top: 4px; border-top: 1px dashed; font-weight: 800 }
`
