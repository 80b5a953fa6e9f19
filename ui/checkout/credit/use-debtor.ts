import { useState } from 'react'
import { idOf, textOf } from '../../../common/fields'
import type { CheckoutCustomer } from '../../../common/selling/sale'
import type { FoundCustomer } from '../../customers/picker/use-customer-search'
import { checkoutCustomer543 } from '../../fiscal/sale/customer'
import { emptyCheckoutCustomer } from '../../pos/drafts'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { focusIn } from './focus-in'
import { refusedDebtor } from './terms'

type Debtor = {
  customer: CheckoutCustomer
  setCustomer(customer: CheckoutCustomer): void
  /** Says what is wrong; an empty text takes it back. */
  tell(message: string): void
}

/** Who will owe it: found among the customers, or typed here and stored before the sale. */
export function useDebtor({ customer, setCustomer, tell }: Debtor) {
  const [searching, setSearching] = useState(!idOf(customer.id) && !textOf(customer.name))
  const [part, setPart] = useState<'main' | 'address'>('main')
  const [saving, setSaving] = useState(false)

  function choose(chosen: CheckoutCustomer) {
    setCustomer(chosen)
    setSearching(false)
    setPart('main')
    tell('')
  }

  /** Shows a field that is still to be filled in. */
  function ask(field: string, where: typeof part) {
    focusIn(`[name="${field}"]`, () => {
      setSearching(false)
      setPart(where)
    })
  }

  return {
    ask,
    searching,
    setSearching,
    part,
    setPart,
    saving,

    edit(change: Partial<CheckoutCustomer>) {
      const registered = idOf(customer.id) > 0
      setCustomer({
        ...customer,
        ...change,
        dirty: Boolean(customer.dirty) || registered,
        save: Boolean(customer.save) || !registered,
      })
    },

    pick: (row: FoundCustomer) => choose(checkoutCustomer543(row)),

    register(name: string) {
      focusIn(name ? '[name="phone"]' : '[name="name"]', () => choose({ ...emptyCheckoutCustomer, name, save: true }))
    },

    /** False when somebody still has to be named; the field that is wrong then gets the focus. */
    check(): boolean {
      const refusal = refusedDebtor(customer)
      tell(refusal?.message ?? '')
      if (refusal && !searching) ask(refusal.field, 'main')
      return !refusal
    },

    /** Stores somebody new, and what was changed of somebody known. */
    async save(): Promise<boolean> {
      if (idOf(customer.id) && !customer.dirty && !customer.save) return true
      setSaving(true)
      try {
        const saved = await rendererApi.invoke('checkout:customer-save', customer)
        setCustomer({ ...customer, id: saved.id, dirty: false, save: false })
        return true
      } catch (failure) {
        tell(errorMessage(failure, 'Não foi possível salvar o cliente.'))
        return false
      } finally {
        setSaving(false)
      }
    },
  }
}
