import { RefreshCw } from 'lucide-react'
import { Button } from '../../../shell/kit/buttons/Button'

/** Reads the debt again, as somebody else may have changed it. What was typed stays, and the PIN allows it anew. */
export const RefreshDebt = ({ of: { busy, reload } }: { of: { busy: boolean; reload(): void } }) => (
  <Button
    icon={RefreshCw}
    busy={busy}
    onClick={({ currentTarget }) => {
      reload()
      currentTarget.form?.querySelector<HTMLElement>('[name="pin"]')?.focus()
    }}
  >
    Atualizar conferência
  </Button>
)
