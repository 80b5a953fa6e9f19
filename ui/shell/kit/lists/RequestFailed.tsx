import { CircleAlert, RefreshCw } from 'lucide-react'
import { Button } from '../buttons/Button'
import { EmptyState } from './EmptyState'

/** Takes the place of what did not come, and asks again. */
export function RequestFailed({ error, onRetry }: { error: string; onRetry?(): void }) {
  return (
    <div role="alert">
      <EmptyState icon={CircleAlert} title={error} text="">
        {onRetry && (
          <Button icon={RefreshCw} onClick={onRetry}>
            Tentar novamente
          </Button>
        )}
      </EmptyState>
    </div>
  )
}
