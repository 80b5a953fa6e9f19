import { useState } from 'react'
import { toCents } from '../../../../common/money'
import { todayLocal } from '../../../shell/words/dates'
import { spread } from './figures'

/** What the customer brings. Until somebody types another amount, it is what is owed, also when that changes. */
export function useTender(owed: number) {
  const [typed, type] = useState<number>()
  const [method, choose] = useState('Dinheiro')
  const [keepsExcess, keepExcess] = useState(false)
  const [day, setDate] = useState<string>()
  const [note, setNote] = useState('')
  const [prints, setPrints] = useState(true)
  const amount = typed ?? owed
  return {
    amount,
    // Told also when one only passes through the field.
    type: (value: number) => type(toCents(value) === toCents(owed) ? undefined : value),
    method,
    choose(next: string) {
      choose(next)
      keepExcess(false)
    },
    keepsExcess,
    keepExcess,
    date: day ?? todayLocal(),
    setDate,
    note,
    setNote,
    prints,
    setPrints,
    ...spread({ amount, method, keepsExcess }, owed),
    /** The part of a request that every receipt has. */
    request: {
      amount,
      // Until somebody chooses another day it is the shop's today, whatever this computer's clock says.
      paymentDate: day,
      paymentMethod: method,
      excessDisposition: method === 'Dinheiro' && !keepsExcess ? ('change' as const) : ('store_credit' as const),
      note: note.trim(),
      printReceipt: prints,
    },
  }
}
export type TenderState = ReturnType<typeof useTender>
