/*
 * Turns one repair order into the sections of an order sheet and hands them to the shared sheet,
 * which makes the HTML. Amounts are formatted as they were stored; nothing is added up here, so
 * the paper shows the same subtotal, discount and total as the record. Missing details get a
 * fallback wording, so the sections keep their place.
 */
import { currency } from '../../../../common/money'
import { escapeHtml as text } from '../../../../common/text'
import {
  card,
  checkRow,
  itemRows,
  joined,
  orDash,
  orderSheet,
  pair,
  quantityText,
  row,
  wide,
} from '../../../../main/printing/page/order-sheet'
import { promisedText } from '../../common/promised'
import { statusLabel } from '../../common/states'
import type { RepairItem, RepairOrder } from '../records'
import type { Company } from './company'

/**
 * Any type other than "service" is labelled as a part. The line's total is the stored one, not
 * quantity times price worked out again.
 */
const itemRow = ({ item_type, description, quantity, unit_price, total }: RepairItem, at: number) =>
  itemRows(
    at,
    description,
    currency(total),
    `${item_type === 'service' ? 'Serviço / mão de obra' : 'Peça / material'} • ${quantityText(quantity)} × ${currency(unit_price)}`,
  )

/** What the customer takes home when the device is left and when it is fetched. */
export function orderHtml(order: RepairOrder, company: Company): string {
  // Empty when the order names neither type, brand, model nor colour; the card below then says
  // "Não informado".
  const device = joined(' • ', order.device_type, order.brand, order.model, order.color)
  // The order of this array is the order of the sections. An empty checklist leaves false in its
  // place instead of a section with a heading and no rows.
  const body = [
    card(
      'CLIENTE',
      row(text(order.customer_name), 'strong'),
      row(joined(' • ', order.customer_phone, order.customer_document)),
    ),
    card('APARELHO', row(device || 'Não informado', 'strong'), row(`IMEI / série: ${orDash(order.imei_serial)}`)),
    wide(
      'DEFEITO RELATADO E ESTADO DE ENTRADA',
      row(`<b>Relato:</b> ${orDash(order.reported_defect)}`),
      row(`<b>Condição:</b> ${orDash(order.device_condition)}`),
      row(`<b>Acessórios:</b> ${orDash(order.accessories)}`),
    ),
    order.checklist.length > 0 && wide('CHECKLIST DE ENTRADA', ...order.checklist.map(checkRow)),
    wide(
      'DIAGNÓSTICO E SOLUÇÃO',
      row(`<b>Diagnóstico:</b> ${text(order.diagnosis) || 'Aguardando análise'}`),
      row(`<b>Serviço executado:</b> ${orDash(order.solution)}`),
    ),
    wide(
      'PEÇAS E SERVIÇOS',
      order.items.map(itemRow).join('') || row('Nenhum item lançado.'),
      pair('Subtotal', currency(order.subtotal)),
      pair('Desconto', currency(order.discount)),
      pair('TOTAL', currency(order.total), 'grand'),
    ),
    card(
      'ATENDIMENTO',
      pair('Técnico', orDash(order.technician_name)),
      pair('Previsão', orDash(promisedText(order.estimated_delivery_at))),
    ),
    card(
      'GARANTIA',
      pair('Prazo do serviço', `${order.warranty_days} dias`),
      row('A garantia cobre o serviço e as peças descritas, observadas as condições registradas nesta OS.', 'small'),
    ),
  ]
  // The fallback name replaces only an empty one; the company's other details pass through
  // unchanged.
  return orderSheet({
    number: order.order_number,
    standing: statusLabel(order.status),
    company: { ...company, name: company.name || 'Assistência Técnica' },
    body,
    signers: ['Responsável pela assistência', 'Cliente / responsável pelo aparelho'],
  })
}
