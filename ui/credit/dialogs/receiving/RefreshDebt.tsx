import { RefreshCw } from 'lucide-react'
import { IconButton } from '../../../shell/kit/buttons/IconButton'

/** Reads the debt again, as somebody else may have changed it. What was typed stays. */
export const RefreshDebt = ({ of: { busy, reload } }: { of: { busy: boolean; reload(): void } }) => (
  <IconButton icon={RefreshCw} label="Atualizar conferência" busy={busy} onClick={reload} />
)
