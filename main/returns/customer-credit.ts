/** Pays a part of a sale with credit that the customer has from returns. Runs inside the sale's transaction. */
export function redeem(_credit: {
  token: string
  amount: number
  customerId: number | null
  saleId: number
  stamp: string
}): void {
  // TODO(returns): customer credit cannot be checked yet, so no sale may count it as paid.
  throw new Error('O crédito do cliente ainda não está disponível neste caixa. Escolha outra forma de pagamento.')
}
