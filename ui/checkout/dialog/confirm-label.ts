import { isKitchenEnabled } from '../sale/service-mode'
import type { Checkout } from './use-checkout'

/** What the next step is called. */
export function confirmLabel({ state, draft, isQuote, isTable, paysLater, fullDiscount }: Checkout): string {
  if (state.checkoutStep === 'quote') return 'Salvar aguardando aprovação'
  if (paysLater)
    return draft.fulfillmentType === 'delivery' ? 'Registrar • cobrar na entrega' : 'Registrar • cobrar na loja'
  if (isQuote) return 'Concluir orçamento'
  if (fullDiscount) return isTable ? 'Concluir desconto e liberar' : 'Concluir com desconto integral'
  if (isTable) return 'Cobrar mesa e liberar'
  if (state.preparationAfterPayment && isKitchenEnabled(state)) return 'Cobrar e enviar ao preparo'
  return 'Concluir venda'
}

/** Replaces the key on the button where something needs saying. */
export function confirmHint({ paysLater, fullDiscount }: Checkout): string {
  if (paysLater) return 'Salvar pedido pendente'
  return fullDiscount ? 'Sem pagamento • desconto autorizado' : ''
}
