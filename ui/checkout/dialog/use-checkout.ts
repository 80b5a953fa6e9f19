/*
 * Turns the state of the till into the one object from which the payment components draw.
 * useCheckout subscribes to the state, has checkoutOf derive the values and adds the shortcut keys
 * from the shell. Nothing derived is stored, so each render counts afresh.
 */
import { positive } from '../../../common/fields'
import { toCents } from '../../../common/money'
import { checkoutFigures } from '../../pos/figures'
import { isWorking } from '../../pos/payments/paying'
import { type PosState, usePos } from '../../pos/state'
import { useShell } from '../../shell/layout/shell'
import { paymentMethodForRow } from '../charge/methods'
import { fiscalState } from '../sale/fiscal'
import { activeMethods } from '../sale/payment/methods'

/**
 * Follows the hook's return value: a field added to checkoutOf reaches the components' types
 * without further work.
 */
export type Checkout = ReturnType<typeof useCheckout>

/** All that the payment shows, counted once from the state of the till. */
function checkoutOf(state: PosState) {
  const { draft, paymentRows } = state
  const figures = checkoutFigures(state)
  // Undefined when there are no payment rows, so users of active must check it.
  const active = paymentRows[figures.activeRowIndex]
  /** The customer pays the courier, or when fetching the goods. */
  const paysLater = ['delivery', 'pickup'].includes(draft.fulfillmentType) && draft.collectionMode !== 'now'
  // With 100 before discount and 30 already paid at the table, 70 remains; a manual discount must
  // reach that 70 for fullDiscount.
  const discountable = positive(figures.totalBeforeDiscount - figures.tablePaidAmount)
  return {
    state,
    busy: isWorking(state),
    draft,
    figures,
    rows: paymentRows,
    several: paymentRows.length > 1,
    active,
    activeMethod: paymentMethodForRow(active),
    methods: activeMethods(state),
    paysLater,
    fullDiscount:
      !paysLater &&
      toCents(figures.checkoutTotal) === 0 &&
      draft.manualDiscount > 0 &&
      toCents(draft.manualDiscount) >= toCents(discountable),
    isTable: Boolean(draft.tableId),
    isQuote: state.source?.type === 'quote',
    fiscal: fiscalState(state),
  }
}

export function useCheckout() {
  const checkout = checkoutOf(usePos())
  return { ...checkout, keys: useShell('shortcuts').shortcuts }
}
