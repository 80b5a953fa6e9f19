import { ChevronDown } from 'lucide-react'
import { useState } from 'react'
import { Icon } from '../../shell/kit/buttons/Icon'
import { BankCharges } from './BankCharges'

/** A customer's charges among much else: no provider is asked before somebody unfolds them. */
export function CustomerCharges({ customerId }: { customerId: number }) {
  const [open, setOpen] = useState(false)
  return (
    <details onToggle={event => event.target === event.currentTarget && setOpen(event.currentTarget.open)}>
      <summary>
        Boletos e Pix deste cliente
        <Icon of={ChevronDown} />
      </summary>
      {open && <BankCharges customerId={customerId} />}
    </details>
  )
}
