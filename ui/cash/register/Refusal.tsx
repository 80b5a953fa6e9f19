import { RefreshCw } from 'lucide-react'
import { Button } from '../../shell/kit/buttons/Button'
import { Notice } from '../../shell/kit/notices/Notice'

export type StatusReading = { error: string; again(): void }

/** Why it did not work. A register that could not be read can be asked for again. */
export function Refusal({ error, of: reading }: { error: string; of: StatusReading }) {
  return (
    <>
      <Notice type="error">{error || reading.error}</Notice>
      {reading.error && (
        <Button icon={RefreshCw} onClick={reading.again}>
          Tentar ler o caixa novamente
        </Button>
      )}
    </>
  )
}
