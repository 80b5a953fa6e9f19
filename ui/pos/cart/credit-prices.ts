import { useLayoutEffect } from 'react'
import { useShallow } from 'zustand/react/shallow'
import { positive } from '../../../common/fields'
import { roundCurrency } from '../../../common/money'
import { checkoutFigures, isConfirmed, methodOfRow, saleDiscountFor } from '../figures'
import { withAmount } from '../payments/allocation'
import { cartRests } from '../payments/paying'
import { pos, setCart, setPos, updateDraft, usePos } from '../state'
import type { PaymentRow, PosPaymentMethod } from '../types'
import { repriceFashionCart } from './price-line'

const kindOf = (row: PaymentRow, methods: readonly PosPaymentMethod[]) =>
  methodOfRow(row, methods)?.kind ?? row.methodKind

/**
 * Clothes have a price of their own on store credit: choosing that way of paying changes the cart, and the payment with
 * it, before anybody sees the two disagree.
 */
export function repriceCartForCreditPayment(): void {
  const { draft, source, checkoutOpen, paymentRows: rows, paymentMethods: methods } = pos()
  if (cartRests() || (source && source.type !== 'quote')) return
  const cart = repriceFashionCart(draft.cart, checkoutOpen && rows.some(row => kindOf(row, methods) === 'credit'))
  if (cart === draft.cart) return
  setCart(cart)

  if (!source) updateDraft({ discount: saleDiscountFor(pos(), methodOfRow(rows[0], methods), draft.manualDiscount) })
  setPos({ creditTerms: null })
  const due = checkoutFigures(pos()).checkoutTotal
  const open = rows.filter(row => !isConfirmed(row))
  const taking = open.find(row => kindOf(row, methods) === 'credit') ?? open.at(-1)
  if (!taking) return
  const others = rows.reduce((sum, row) => (row === taking ? sum : sum + row.amount), 0)
  const amount = positive(roundCurrency(due - others))
  setPos({ paymentRows: rows.map(row => (row === taking ? withAmount(row, amount) : row)) })
}

/** Runs it after every change of what it depends on, before the screen is drawn. */
export function useCreditPrices(): void {
  const watched = usePos(
    useShallow(state => [
      state.draft.cart,
      state.paymentRows,
      state.paymentMethods,
      state.source,
      state.draft.surchargeMode,
      state.draft.surchargeValue,
      state.draft.manualDiscount,
      state.checkoutOpen,
    ]),
  )
  // biome-ignore lint/correctness/useExhaustiveDependencies: the step reads the state itself.
  useLayoutEffect(repriceCartForCreditPayment, [watched])
}
