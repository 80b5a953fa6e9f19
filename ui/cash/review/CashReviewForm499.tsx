import { ChevronDown } from 'lucide-react'
import type { ReactNode } from 'react'
import { Icon } from '../../shell/kit/buttons/Icon'
import { CashForm496, type CashFormProps } from '../form/CashForm496'

/** The checking of one closing: whose it is, what was found, and everything else folded away until it is needed. */
export function CashReviewForm499({
  identity,
  details,
  primary,
  ...form
}: Omit<CashFormProps, 'entry' | 'children' | 'region' | 'extraWide'> & {
  identity: ReactNode
  primary: ReactNode
  /** Its fields are sent like the others, folded or not. */
  details: ReactNode
}) {
  return (
    <CashForm496 {...form} extraWide region="Conferência do caixa: valores e detalhes" entry={primary}>
      {identity}
      <details className="cash-fold">
        <summary>
          <b>Recebimentos, movimentações e detalhes do turno</b>
          <Icon of={ChevronDown} />
        </summary>
        <div className="cash-folded">{details}</div>
      </details>
    </CashForm496>
  )
}
