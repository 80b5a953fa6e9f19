import type { Account } from '../../../common/finance/ledger'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { useRun } from '../../shell/use-run'

/** The slip or photo from which a bill was entered, in the program that the computer opens it with. */
export function AttachmentButton({ of: { id, attachment_path } }: { of: Pick<Account, 'id' | 'attachment_path'> }) {
  const { busy, run } = useRun()
  if (!attachment_path) return null
  return (
    <Button
      look="ghost"
      busy={!!busy}
      onClick={() => run('open', () => rendererApi.invoke('finance:attachment:open', { id }))}
    >
      Abrir anexo
    </Button>
  )
}
