/*
 * Asks for a yes before a step is taken, with words and action handed in as one value.
 */
import { Dialog, DialogActions } from '../../../../ui/shell/kit/dialogs/Dialog'

export type Question = { title: string; text: string; onYes(): void }

/** The last look before goods move. */
export const QuestionDialog = ({ of: { title, text, onYes }, onClose }: { of: Question; onClose(): void }) => (
  <Dialog
    title={title}
    onClose={onClose}
    onSubmit={() => {
      // Closing comes first, so that a further question asked by `onYes` would not be wiped away
      // again.
      onClose()
      onYes()
    }}
    actions={
      <DialogActions cancelLabel="Voltar" onCancel={onClose}>
        Confirmar
      </DialogActions>
    }
  >
    <p>{text}</p>
  </Dialog>
)
