import { LoaderCircle } from 'lucide-react'
import type { MouseEvent } from 'react'
import { Icon } from '../../shell/kit/buttons/Icon'
import { Kbd } from '../../shell/kit/buttons/Kbd'
import { Total } from '../../shell/kit/figures/Total'

type ConfirmButtonProps = {
  label: string
  /** One quiet line; without it the button shows its key. */
  hint?: string
  amount: number
  busy: boolean
  disabled: boolean
  onConfirm(): void
}

/** The lower right corner while a sale is paid: where "Receber" was a moment ago. */
export function ConfirmButton({ label, hint, amount, busy, disabled, onConfirm }: ConfirmButtonProps) {
  function press({ detail }: MouseEvent) {
    // The second half of a double click was meant for the button that stood here before.
    if (detail < 2) onConfirm()
  }

  return (
    <button
      type="button"
      className="pay primary"
      data-checkout-confirm
      title={busy ? 'Processando a venda' : label}
      disabled={disabled || busy}
      aria-busy={busy || undefined}
      onClick={press}
    >
      <span>
        {busy && <Icon of={LoaderCircle} />}
        {busy ? 'Salvando...' : label} {!busy && (hint ? <small>{hint}</small> : <Kbd>Enter</Kbd>)}
      </span>
      <Total of={amount} />
    </button>
  )
}
