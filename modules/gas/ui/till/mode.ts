import { create } from 'zustand'
import { agreedMethod } from '../../../../ui/checkout/sale/delivery/door'
import { activeMethods, likelyMethod } from '../../../../ui/checkout/sale/payment/methods'
import { useSinglePayment as payInOneWay, setPaymentRowMethod } from '../../../../ui/checkout/sale/payment/rows'
import { startReceiving } from '../../../../ui/checkout/sale/receiving'
import type { ReceivingOptions } from '../../../../ui/pos/checkout-port'
import { isConfirmed } from '../../../../ui/pos/figures'
import { isPaying, isWorking } from '../../../../ui/pos/payments/paying'
import { type PosState, pos, setPos, updateDraft } from '../../../../ui/pos/state'
import { closeWindow, openWindow } from '../../../../ui/pos/windows'

/** Sold at the counter, brought and paid now, or brought and paid at the door. */
export type DeliveryMode = 'store' | 'paid' | 'later'

type Service = Pick<PosState['draft'], 'fulfillmentType' | 'collectionMode'>

export const modeOf = ({ fulfillmentType, collectionMode }: Service): DeliveryMode =>
  fulfillmentType !== 'delivery' ? 'store' : collectionMode === 'now' ? 'paid' : 'later'

/** Money is on its way, or there: what was said about the delivery stays. */
export const isDeliveryFixed = (state: PosState = pos()): boolean =>
  isWorking(state) || isPaying(state) || state.paymentRows.some(isConfirmed)

/** Only the customer's record knows it until the order is saved. */
export function agreeOnMethod(deliveryMethod524: string): void {
  updateDraft({ customer: { ...pos().draft.customer, deliveryMethod524 } })
  payAsAgreed()
}

/** A way of paying may have its own discount: the sum is that of the one that was agreed. */
function payAsAgreed(): void {
  const method = agreedMethod()
  if (!method) return
  payInOneWay()
  setPaymentRowMethod(0, method.id)
}

export function selectPosFulfilmentMode(mode: DeliveryMode): void {
  if (isDeliveryFixed()) return
  updateDraft({
    fulfillmentType: mode === 'store' ? 'in_store' : 'delivery',
    collectionMode: mode === 'later' ? 'later' : 'now',
  })
  setPos({ expressCheckout: false, quickPixRequest: null })
  if (mode === 'later') payAsAgreed()
  else payAtCounter()
}

/** What a driver takes may be nothing that the till offers, such as a PIX that nobody checks. */
function payAtCounter(): void {
  const [row, ...more] = pos().paymentRows
  const method = row && !more.length && likelyMethod(activeMethods(), row.methodId)
  if (method && method.id !== row.methodId) setPaymentRowMethod(0, method.id)
}

type Asked = { methodId: number; options: ReceivingOptions } | null

/** A way of paying that was pressed for a delivery, before anybody said when it is paid. */
const useAsked = create<{ asked: Asked }>(() => ({ asked: null }))

export function askWhenPaid(methodId: number, options: ReceivingOptions): void {
  useAsked.setState({ asked: { methodId, options } })
  openWindow('delivery-choice')
}

const codes: Record<string, string> = { cash: 'cash', pix: 'pix_manual', debit_card: 'debit_manual' }

export function applyDeliveryQuickChoice(mode: DeliveryMode): void {
  const { asked } = useAsked.getState()
  useAsked.setState({ asked: null })
  closeWindow()
  if (!asked) return
  const kind = pos().paymentMethods.find(({ id }) => id === asked.methodId)?.kind ?? ''
  selectPosFulfilmentMode(mode)
  agreeOnMethod(codes[kind] ?? 'credit_manual')
  startReceiving(mode === 'later' ? (agreedMethod()?.id ?? asked.methodId) : asked.methodId, false, {
    ...asked.options,
    deliveryChoice524: true,
    autoProcess: false,
    express: mode === 'store',
  })
}
