import { create } from 'zustand'
import type { TablePartialSummary } from '../../../main/tables/types'
import { usePos } from '../../pos/state'

export type TablePartialForm = {
  amount: number
  methodId: number
  receivedAmount: number
  payerName: string
  notes: string
  /** The same for every try with this form: what came in is booked once. */
  requestId: string
}

export type PaidPart = TablePartialSummary['rows'][number]

type Partials = {
  form: TablePartialForm | null
  /** The form lies over a payment that was open before, and goes back to it. */
  overCheckout: boolean
  correcting: PaidPart | null
  /** What has come in could not be booked, and may have to go back. */
  refused: boolean
}

const none: Partials = { form: null, overCheckout: false, correcting: null, refused: false }

/** What one of a table's guests pays now. */
export const usePartial = create<Partials>(() => none)
export const partial = usePartial.getState
export const setPartial = usePartial.setState

export const changeForm = (change: Partial<TablePartialForm>): void =>
  setPartial(({ form }) => ({ form: form && { ...form, ...change } }))

/** It belongs to the payment of one table and goes with it. */
export function keepPartialWithPayment(): void {
  usePos.subscribe((now, before) => {
    if (now.activeTabId !== before.activeTabId || (before.checkoutOpen && !now.checkoutOpen)) setPartial(none)
  })
}
