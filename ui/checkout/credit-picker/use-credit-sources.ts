import { useEffect, useState } from 'react'
import { idOf } from '../../../common/fields'
import type { CreditSource } from '../../../main/returns/money/types'
import { usePos } from '../../pos/state'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { creditRowOf } from './rows'

const nothing: readonly CreditSource[] = []

/** What the sale's customer may pay with beside money, and the credit that pays a part already. */
export function useCreditSources() {
  const customer = usePos(state => state.draft.customer)
  const row = usePos(state => creditRowOf(state.paymentRows))
  const customerId = idOf(customer.id)
  const token = row?.creditAuthorizationToken
  const [found, setFound] = useState({ of: 0, sources: nothing, error: '' })

  // biome-ignore lint/correctness/useExhaustiveDependencies: with another credit, another part of it is reserved.
  useEffect(() => {
    if (!customerId) return
    let wanted = true
    rendererApi.invoke('customer-credit:list', { customerId }).then(
      sources => wanted && setFound({ of: customerId, sources, error: '' }),
      failure => wanted && setFound({ of: customerId, sources: nothing, error: errorMessage(failure) }),
    )
    return () => {
      wanted = false
    }
  }, [customerId, token])

  const { sources, error } = found.of === customerId ? found : { sources: nothing, error: '' }
  return { customer, customerId, row, sources, error }
}
