import { labelOf } from '../labels'

const movementReasons: Record<string, string> = {
  cash_reinforcement: 'Reforço de caixa',
  cash_storage: 'Valor guardado / retirado',
  purchase: 'Compra',
  delivery_platform: 'iFood / aplicativo de entrega',
  employee_payment: 'Pagamento de funcionário',
  supplier_payment: 'Pagamento de fornecedor',
  transfer: 'Transferência',
  other: 'Outro',
}

export const cashMovementReasonLabel = (code: unknown): string =>
  labelOf(movementReasons, String(code ?? '')) ?? 'Outro'

/** Why money leaves the drawer, as the cashier is asked. */
export const cashWithdrawalPurposes = [
  { code: 'cash_storage', label: 'Guardar / retirar da gaveta' },
  { code: 'purchase', label: 'Comprar algo' },
  { code: 'delivery_platform', label: 'iFood / aplicativo de entrega' },
  { code: 'employee_payment', label: 'Pagar funcionário' },
  { code: 'supplier_payment', label: 'Pagar fornecedor' },
  { code: 'transfer', label: 'Transferir valor' },
  { code: 'other', label: 'Outro motivo' },
] as const

export const cashPaymentLabels = {
  cash: 'Dinheiro',
  pix: 'Pix',
  debit: 'Cartão de débito',
  credit: 'Cartão de crédito',
  other: 'Outro meio',
} as const

type CashSessionRow = { cash_status?: unknown; review_status?: unknown; status?: unknown; difference_cents?: unknown }

const lower = (value: unknown) => String(value ?? '').toLowerCase()

/** A closing that misses more than a cent and that nobody has looked at yet. */
export function isUnreviewedCashShortage(row: CashSessionRow): boolean {
  const review = lower(row.review_status || row.cash_status || row.status)
  return (
    lower(row.cash_status) !== 'open' &&
    !['open', 'reviewed', 'approved', 'divergent'].includes(review) &&
    Number(row.difference_cents) < -1
  )
}
