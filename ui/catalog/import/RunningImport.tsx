/*
 * Shows a run from the shared store without its wizard, and lends the wizard the dialog's look and
 * the cancel key. While RunningImport is mounted, useWatchedImport counts it as a watcher, so the
 * end is shown here and not told by a notice; closing it after that empties the store.
 */
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { pressCorner } from '../../shell/kit/dialogs/press-corner'
import { Head } from '../../shell/kit/figures/Head'
import { ImportProgress } from './ImportProgress'
import { ImportResult } from './ImportResult'
import { cancelImport, useRunningImport, useWatchedImport } from './running'

/** What the wizard and the import that it left behind look like alike. */
export const runningDialog = {
  title: 'Importação inteligente de produtos',
  extraWide: true,
  className: 'product-import',
  onKeyDown: pressCorner,
} as const

/** An import whose dialog was closed while it ran, opened again. */
export function RunningImport({ onClose }: { onClose(): void }) {
  const running = useWatchedImport()
  // A failed run empties the store, which takes this dialog away too.
  if (!running) return null
  const { fileName, progress, result } = running
  return (
    <Modal
      {...runningDialog}
      onClose={onClose}
      minimize={!result}
      closeLabel={result ? undefined : 'Continuar em segundo plano'}
      footer={
        result ? (
          <NextStep shortcut="Ctrl+Enter" autoFocus onClick={onClose}>
            Concluir
          </NextStep>
        ) : (
          <CancelImport />
        )
      }
    >
      <Head above="PLANILHA CONFIGURÁVEL" title={fileName} />
      {result ? <ImportResult result={result} /> : <ImportProgress progress={progress} />}
    </Modal>
  )
}

export function CancelImport() {
  // Kept in the store, so a reopened dialog still shows that cancelling was asked for. Selecting
  // this one value also spares the button a new drawing at each progress push.
  const isCancelling = useRunningImport(({ running }) => running?.isCancelling)
  return (
    <Button disabled={isCancelling} onClick={cancelImport}>
      {isCancelling ? 'Cancelando…' : 'Cancelar importação'}
    </Button>
  )
}
