import { useState } from 'react'
import type { EntryType } from '../../common/finance/ledger'
import { Segmented } from '../shell/kit/choices/Segmented'
import { LedgerPanel } from './ledger/LedgerPanel'
import { useLedgerFilters } from './ledger/list/filters'

const types: { value: EntryType; label: string }[] = [
  { value: 'payable', label: 'Contas a pagar' },
  { value: 'receivable', label: 'Contas a receber' },
]

/** What the shop owes and is owed. */
export function FinanceScreen() {
  const [type, choose] = useState<EntryType>('receivable')
  const filters = useLedgerFilters()
  return (
    <main className="split office with-sum">
      <LedgerPanel
        type={type}
        filters={filters}
        above={<Segmented label="Partes do financeiro" choices={types} value={type} onChange={choose} />}
      />
    </main>
  )
}
