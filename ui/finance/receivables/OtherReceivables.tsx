/*
 * Puts a customer's other open receivables into one line with their number and remaining sum, and
 * opens the full list in a dialog. The line and the dialog make separate requests. What is ticked
 * in the dialog's panel is held here, between the panel that reports it and the footer that acts
 * on it.
 */
import { useState } from 'react'
import { operatorCan } from '../../../common/people/roles'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { pressCorner } from '../../shell/kit/dialogs/press-corner'
import { moneyText } from '../../shell/kit/fields/money-text'
import { useShell } from '../../shell/layout/shell'
import { useRequest } from '../../shell/request'
import { useLedgerChange } from '../ledger/changed'
import { CustomerReceivablesPanel, type MarkedReceivables } from './CustomerReceivablesPanel'
import { MarkedCorner } from './MarkedCorner'

/** What customers owe besides store credit, in one line below its installments, as long as there is any. */
export function OtherReceivables({ customerId }: { customerId: number }) {
  const { operator } = useShell('operator')
  // The right is checked outside, so without it nothing is requested. The key starts afresh for
  // another customer: no open dialog or ticks are carried over.
  return operatorCan(operator, 'finance') ? <Others key={customerId} customerId={customerId} /> : null
}

function Others({ customerId }: { customerId: number }) {
  const [open, setOpen] = useState(false)
  const [marked, mark] = useState<MarkedReceivables>()
  const { data, reload } = useRequest('finance:list', {
    type: 'receivable',
    standalone: true,
    status: 'open',
    customerId,
    pageSize: 10,
  })
  useLedgerChange(reload)
  // An open dialog keeps this alive when the last account is settled in it; otherwise it would
  // vanish under the operator's hands.
  if (!data?.total && !open) return null
  return (
    <div className="menu">
      <MenuEntry
        small={`${data?.total ?? 0} conta(s)`}
        amount={moneyText(data?.totals.remaining)}
        onClick={() => setOpen(true)}
      >
        Outras contas a receber
      </MenuEntry>
      {open && (
        <Modal
          title="Outras contas a receber"
          extraWide
          onKeyDown={pressCorner}
          footer={<MarkedCorner of={marked} />}
          onClose={() => setOpen(false)}
        >
          <CustomerReceivablesPanel customerId={customerId} onMarked={mark} />
        </Modal>
      )}
    </div>
  )
}
