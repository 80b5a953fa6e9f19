import type { Account } from '../../../common/finance/ledger'
import { rendererApi } from '../../shell/client'
import { PinAuthorizationDialog } from '../../shell/kit/dialogs/PinAuthorizationDialog'

export type Reopened = Pick<Account, 'id' | 'payment_method'>

/** Opens a paid bill again and gives back what was paid of it. */
export const ReopenDialog = ({
  account: { id, payment_method },
  onClose,
  onDone,
}: {
  account: Reopened
  onClose(): void
  onDone(): void
}) => (
  <PinAuthorizationDialog
    title="Reabrir conta"
    description="PIN administrativo para reabrir a conta e registrar o estorno das baixas:"
    confirmLabel="Reabrir"
    onClose={onClose}
    onConfirm={async ({ pin }) => {
      await rendererApi.invoke('finance:set-status', {
        id,
        status: 'open',
        paidAmount: 0,
        paymentMethod: payment_method ?? '',
        pin,
      })
      onDone()
    }}
  />
)
