/** Refuses a service order that cannot be charged. */
export function validateCheckout(_orderId: number): void {
  // TODO(repairs): there are no service orders yet.
  throw new Error('A cobrança de ordens de serviço ainda não está disponível neste caixa.')
}
