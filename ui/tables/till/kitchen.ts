import { idOf, textOf } from '../../../common/fields'
import { lackingInKitchen } from '../../../common/selling/kitchen'
import { isReturnableSaleCharge } from '../../../common/selling/line-kinds'
import { isKitchenEnabled } from '../../checkout/sale/service-mode'
import { checkoutFigures } from '../../pos/figures'
import { begin, end } from '../../pos/payments/paying'
import { pos, updateDraft, usePos } from '../../pos/state'
import { storedLine } from '../../pos/stored-line'
import type { SaleDraft } from '../../pos/types'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { notify } from '../../shell/kit/notices/notify'
import { saveTableTab } from './save'

/** Stores the table on the screen and brings the kitchen what is new. */
export async function saveTableAndSendToPreparation(): Promise<boolean> {
  const { tableId, tableName, cart } = pos().draft
  // Whoever adds a dish meanwhile is not kept waiting.
  const work = tableId && cart.length ? begin('sending') : null
  if (!work) return false
  const cooks = isKitchenEnabled()
  try {
    if (!(await saveTableTab({ printNewItems: cooks }))) return false
    const name = tableName || `Mesa ${tableId}`
    notify(
      cooks
        ? `${name} salva e enviada para preparação.`
        : `${name} salva. A cozinha não está ativada para esta empresa.`,
    )
    return true
  } finally {
    end(work)
  }
}

/** Cooked first, paid later: the kitchen gets what it lacks of the sale, which stays open at the till. */
export async function sendCartToPreparation(): Promise<boolean> {
  const { draft, operator, activeTabId } = pos()
  if (!draft.cart.length) return false
  if (!isKitchenEnabled()) {
    notify(
      'O recurso Cozinha / Produção não está ativado para esta empresa. A mesa continua funcionando normalmente.',
      'warning',
    )
    return false
  }
  if (draft.tableId) return saveTableAndSendToPreparation()
  const work = begin('working')
  if (!work) return false
  const { fulfillmentType: fulfillment, customer } = draft
  const dishes = draft.cart.filter(line => !isReturnableSaleCharge(line) && lackingInKitchen(line) > 0)
  try {
    const { ticket } = await rendererApi.invoke('delivery:preparation:send', {
      fulfillment,
      customerName: textOf(customer.name) || (fulfillment === 'takeaway' ? 'Para viagem' : 'Balcão'),
      total: checkoutFigures(pos()).checkoutTotal,
      paid: false,
      operatorName: operator?.name || operator?.username || 'Operador',
      source: 'pdv',
      firstTicketId: draft.preparationTicketId,
      notes: fulfillment === 'delivery' ? `${customer.address}, ${customer.number}`.replace(/^,\s*/, '') : '',
      items: dishes.map(line => ({
        ...storedLine(line),
        productId: idOf(line.id) || null,
        quantity: lackingInKitchen(line),
      })),
    })
    if (pos().activeTabId !== activeTabId) return false
    updateDraft({
      // Its first ticket is the one that the sale pays.
      preparationTicketId: draft.preparationTicketId ?? ticket.id,
      kitchenSent: true,
      cart: pos().draft.cart.map(line => ({ ...line, kitchen_quantity: line.quantity })),
    })
    notify(`${ticket.ticket_number || 'Pedido'} enviado para preparação. A cobrança continua aberta no caixa.`)
    return true
  } catch (failure) {
    notify(errorMessage(failure, 'O pedido não foi enviado para preparação.'), 'error')
    return false
  } finally {
    end(work)
  }
}

const grew = ({ cart }: SaleDraft) => cart.some(line => !isReturnableSaleCharge(line) && lackingInKitchen(line) > 0)

/** A dish that is ordered after the others were sent can be sent as well. */
export function noticeLaterDishes(): void {
  usePos.subscribe(({ draft, activeTabId }, before) => {
    if (!draft.kitchenSent || draft.tableId || draft.cart === before.draft.cart) return
    if (activeTabId === before.activeTabId && before.draft.kitchenSent && grew(draft))
      updateDraft({ kitchenSent: false })
  })
}
