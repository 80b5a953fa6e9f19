import type { Ref } from 'react'
import type { StoredInvoiceRow } from '../../../main/invoices/archive/types'
import type { SupplierOverviewRow } from '../../../main/stock/suppliers/types'
import { NextStep, type NextStepProps } from '../../shell/kit/buttons/NextStep'

type Chosen = { supplier: SupplierOverviewRow } | { invoice: StoredInvoiceRow }

/** The next step with exactly what stands above it; with nothing there, the next delivery. */
export function Corner({
  ref,
  chosen,
  busy,
  locked,
  isTurning,
  onSupplier,
  onInvoice,
  onSendXml,
}: {
  ref: Ref<HTMLButtonElement>
  chosen: Chosen | undefined
  busy: boolean
  /** Why no invoice can be entered here. */
  locked: string
  /** It has just come into sight: the press was meant for what lay over it. */
  isTurning(): boolean
  onSupplier(id: number): void
  onInvoice(id: number): void
  onSendXml(): void
}) {
  const step = ({ onClick, ...props }: NextStepProps & { onClick(): void }) => (
    <NextStep ref={ref} shortcut="Ctrl+Enter" onClick={() => isTurning() || onClick()} {...props} />
  )
  if (chosen && 'invoice' in chosen) {
    const { id, total } = chosen.invoice
    return step({ children: 'Ver detalhes', total, onClick: () => onInvoice(id) })
  }
  if (chosen)
    return step({
      children: 'Detalhes',
      hint: 'Compras, contas a pagar e notas',
      onClick: () => onSupplier(chosen.supplier.id),
    })
  return step({
    children: 'Enviar XML da nota',
    hint: locked || 'Nada muda no estoque antes da sua conferência',
    busy: busy && 'Abrindo…',
    disabled: !!locked,
    onClick: onSendXml,
  })
}
