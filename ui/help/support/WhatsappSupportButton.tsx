/*
 * Draws a button that runs support:open and shows a failure in a dialog of its own. The error
 * belongs to the action and is not cleared here: closing the dialog copies its text into read, and
 * the dialog shows while the two differ.
 */
import { useState } from 'react'
import { Button, type ButtonProps } from '../../shell/kit/buttons/Button'
import { WhatsAppIcon } from '../../shell/kit/buttons/WhatsAppIcon'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { useAction } from '../../shell/request'

/** Opens a chat with the support. It stands where nobody is signed in yet, too: it says itself why it could not. */
export function WhatsappSupportButton({
  label = 'Suporte no WhatsApp',
  look,
}: {
  label?: string
  look?: ButtonProps['look']
}) {
  const open = useAction('support:open')
  // Emptied at each press, so the same failure is shown again when a second try ends in the same
  // words.
  const [read, setRead] = useState('')
  const close = () => setRead(open.error)
  return (
    <>
      <Button
        look={look}
        busy={open.busy && 'Abrindo...'}
        onClick={() => {
          setRead('')
          open()
        }}
      >
        {!open.busy && <WhatsAppIcon />}
        {label}
      </Button>
      {open.error && open.error !== read && (
        <Dialog
          title="Suporte"
          topLayer
          onClose={close}
          actions={
            <Button look="primary" onClick={close}>
              Entendi
            </Button>
          }
        >
          <p>{open.error}</p>
        </Dialog>
      )}
    </>
  )
}
