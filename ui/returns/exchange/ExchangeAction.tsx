import { type ComponentType, useState } from 'react'
import { createPortal } from 'react-dom'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { notify } from '../../shell/kit/notices/notify'
import { useShell } from '../../shell/layout/shell'
import type { ExchangeDialogProps } from './ExchangeDialog'

/** The button that exchanges pieces; only a clothes shop has it. The dialog's code comes with its first opening. */
export function ExchangeAction({ look, ...dialog }: Partial<ExchangeDialogProps> & { look?: 'ghost' }) {
  const { vertical } = useShell('vertical')
  const [Dialog, setDialog] = useState<ComponentType<ExchangeDialogProps>>()
  if (vertical.frontMode !== 'fashion') return null
  const open = () =>
    import('./ExchangeDialog').then(
      ({ ExchangeDialog }) => setDialog(() => ExchangeDialog),
      failure => notify(errorMessage(failure), 'error'),
    )
  const close = (then?: () => void) => () => {
    setDialog(undefined)
    then?.()
  }
  return (
    <>
      <Button look={look} onClick={open}>
        Trocar peça
      </Button>
      {/* Its columns are measured by the window, not by the place of the button. */}
      {Dialog &&
        createPortal(
          <Dialog saleId={dialog.saleId} onClose={close(dialog.onClose)} onDone={close(dialog.onDone)} />,
          document.getElementById('root') ?? document.body,
        )}
    </>
  )
}
