import type { Fields } from '../../../../common/fields'
import { orderStates } from '../../common/states'
import type { DeliveryReport } from '../records'
import { moment } from '../tickets/paper'
import { deliveryReport } from './report'

const header = [
  'Pedido',
  'Criado em',
  'Situação',
  'Entregador',
  'Placa',
  'Pagamento',
  'Recebimento',
  'Total R$',
  'Taxa R$',
  'Venda',
]

const received = { paid: 'Recebido', cancelled: 'Cancelado', pending: 'Pendente' }

/** The period's orders as a sheet, for whoever reckons with them elsewhere. */
export function reportCsv(input: Fields): string {
  const lines = [header, ...deliveryReport(input).rows.map(cellsOf)]
  return `\uFEFF${lines.map(line => line.map(cell).join(';')).join('\r\n')}\r\n`
}

const reais = (cents: number) => (cents / 100).toFixed(2).replace('.', ',')

const cellsOf = (row: DeliveryReport['rows'][number]): string[] => [
  `G${row.id}`,
  moment(row.created_at),
  orderStates[row.status],
  row.driver_name,
  row.plate,
  row.method_name,
  received[row.payment_state],
  reais(row.total_cents),
  reais(row.fee_cents),
  String(row.sale_id ?? ''),
]

/** What a name begins with must never be a formula to whoever opens the sheet. */
const cell = (text: string): string => `"${(/^[=+@-]/.test(text) ? `'${text}` : text).replaceAll('"', '""')}"`
