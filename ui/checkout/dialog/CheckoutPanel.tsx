import { paymentKindOf } from '../../shell/layout/menu/quick-actions'
import './dialog.css'
import { useEffect } from 'react'
import { chargeOf } from '../../pos/payments/paying'
import { pos, usePos } from '../../pos/state'
import type { PendingCharge } from '../../pos/types'
import { windows } from '../../pos/windows'
import { firePageEvent } from '../../shell/page-events'
import { belongsToField } from '../../shell/shortcuts/belongs-to-field'
import { isCapturingShortcut, normalizeShortcut, shortcutFromEvent } from '../../shell/shortcuts/key-text'
import { PartialPanel } from '../../tables/partial/PartialPanel'
import { usePartial } from '../../tables/partial/state'
import { paymentMethodForRow } from '../charge/methods'
import { ChargePanel } from '../charge/panel/ChargePanel'
import { canPark, parkCurrentPix } from '../charge/parked/park'
import { isPix } from '../charge/steps'
import { confirmCheckout, forgetPressedEnter } from '../sale/confirm'
import { isGasDelivery } from '../sale/neighbours'
import { CheckoutFrame, type CheckoutView } from './CheckoutFrame'
import { expressView } from './express-view'
import { fullView } from './full-view'
import { type Checkout, useCheckout } from './use-checkout'

/** The payment of the sale on the screen. It comes where the catalogue was. */
export function CheckoutPanel() {
  const checkout = useCheckout()
  useEffect(forgetPressedEnter, [])
  usePaymentKeys(checkout.keys)
  useQuickPix(checkout)
  const part = usePartial(({ form }) => form)
  const { expressCheckout, paying } = checkout.state
  const charge = chargeOf(checkout.state)
  if (charge) return <CheckoutFrame {...chargeView(charge, paying.at === 'waiting')} />
  if (part) return <PartialPanel form={part} />
  const express = expressCheckout && paymentMethodForRow(checkout.rows[0]) && !isGasDelivery(checkout.state)
  return <CheckoutFrame {...(express ? expressView(checkout) : fullView(checkout))} />
}

/** While money is on its way there is nothing else to decide. */
function chargeView(charge: PendingCharge, waits: boolean): CheckoutView {
  const goesOnAlone = canPark(charge) && !charge.reconnecting && waits
  return {
    id: ['charge', charge.type, charge.paymentId ?? charge.index].join('-'),
    title: isPix(charge) ? 'Pagamento PIX' : 'Confirmar recebimento',
    className: 'charging',
    initialFocus: '[data-checkout-confirm]',
    onMinimize: goesOnAlone ? parkCurrentPix : undefined,
    children: <ChargePanel />,
  }
}

/** A PIX that was chosen by one key is charged as soon as its row is ready. */
function useQuickPix({ state, rows, figures }: Checkout): void {
  const { quickPixRequest, paying } = state
  const method = paymentMethodForRow(rows[0])
  const ready =
    quickPixRequest !== null &&
    paying.at === 'choosing' &&
    rows.length === 1 &&
    figures.paymentReady &&
    method?.kind === 'pix' &&
    method.id === quickPixRequest.methodId
  const nonce = quickPixRequest?.nonce
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same request asked again is another one.
  useEffect(() => {
    if (!ready) return
    usePos.setState({ quickPixRequest: null })
    confirmCheckout()
  }, [ready, nonce])
}

const worksHere = (actionId: string) =>
  ['select_customer', 'cpf_invoice', 'finish_sale'].includes(actionId) || paymentKindOf(actionId) !== undefined

/** The keys of the ways of paying work on in here. The layout's own rest while a dialog is open. */
function usePaymentKeys(keys: Record<string, string>): void {
  useEffect(() => {
    function onKey(event: KeyboardEvent) {
      const resting = pos().paying.at !== 'choosing'
      const { window: open, receiptQuestion } = windows()
      const free = !receiptQuestion && (open === null || open === 'quick-payment')
      if (event.repeat || resting || !free || isCapturingShortcut() || belongsToField(event)) return
      const pressed = shortcutFromEvent(event)
      const actionId = pressed && Object.keys(keys).find(id => worksHere(id) && normalizeShortcut(keys[id]) === pressed)
      if (!actionId) return
      event.preventDefault()
      event.stopPropagation()
      firePageEvent('quorvo:shortcut-action', { actionId, source: 'checkout-keyboard' })
    }
    window.addEventListener('keydown', onKey, true)
    return () => window.removeEventListener('keydown', onKey, true)
  }, [keys])
}
