/** Money that somebody put into a drawer or took out of it, as the finance screens list it. */
export type DrawerMovement = {
  id: number
  cash_session_id: number
  type: string
  amount: number
  created_at: string
  payment_method: string
  purpose_code: string
  note: string
  destination: string
  created_by: string
  cash_operator: string
  work_shift: string
  register_code: string
  device_name: string
  movement_type: string
  purpose_label: string
  payment_method_label: string
  cash_label: string
}

/** All that was taken out for one purpose. */
export type DrawerPurpose = { purpose_code: string; purpose_label: string; count: number; amount: number }

/** As the costs page words them; it reads any other as "Outro". */
export const costPurposeLabels: Readonly<Record<string, string>> = {
  cash_reinforcement: 'Reforço de caixa',
  cash_storage: 'Valor guardado / retirado da gaveta',
  purchase: 'Compra',
  delivery_platform: 'iFood / aplicativo de entrega',
  employee_payment: 'Pagamento de funcionário',
  supplier_payment: 'Pagamento de fornecedor',
  transfer: 'Transferência',
  other: 'Outro',
}

/** The finance overview also tells what went back to customers. */
export const financePurposeLabels: Readonly<Record<string, string>> = {
  ...costPurposeLabels,
  customer_refund: 'Devolução ao cliente',
  customer_refund_reversal: 'Reembolso recuperado',
  exchange: 'Diferença de troca',
}

/** Any other shows as its code. */
export const drawerPaymentLabels: Readonly<Record<string, string>> = {
  cash: 'Dinheiro',
  pix: 'Pix',
  debit: 'Cartão de débito',
  credit: 'Cartão de crédito',
  bank_transfer: 'Transferência bancária',
  other: 'Outro',
}
