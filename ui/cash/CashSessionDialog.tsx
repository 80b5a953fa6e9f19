import { useState } from 'react'
import type { OperatorView } from '../../common/people/operator'
import type { notify } from '../shell/kit/notices/notify'
import { useRequest } from '../shell/request'
import { CloseRegisterDialog } from './register/CloseRegisterDialog'
import { type CloseResult, CloseResultDialog } from './register/CloseResultDialog'
import { OpenRegisterDialog } from './register/OpenRegisterDialog'
import { type CashStatusView, cashChanged, figuresOf, openSessionOf } from './session/status'

export type CashSessionDialogProps = {
  /** What is known already; the dialog reads the rest itself. */
  status?: CashStatusView
  operator: OperatorView
  notify: typeof notify
  /** After the session was opened or closed. */
  onChanged?(): unknown
  onClose(): void
}

/** Opens or closes the cash session of this computer, whichever is next, from anywhere in the program. */
export function CashSessionDialog({ status: light, operator, notify, onChanged, onClose }: CashSessionDialogProps) {
  const answer = useRequest('cash:status')
  const [result, setResult] = useState<CloseResult | null>(null)
  const status = answer.data === undefined ? light : answer.data
  const session = openSessionOf(status)
  const reading = { error: answer.error, again: answer.reload }

  /** Saved: the rest of the page hears of it. */
  function changed(message: string, tone?: 'success' | 'warning', opened?: CashStatusView) {
    notify(message, tone)
    cashChanged(opened)
    Promise.resolve(onChanged?.()).catch(() => {
      // It only reads again what the event above has told already.
    })
  }

  if (result) return <CloseResultDialog result={result} onClose={onClose} />
  if (!session)
    return (
      <OpenRegisterDialog
        operator={operator}
        known={status !== undefined}
        reading={reading}
        onOpened={opened => {
          changed('Caixa aberto. O frente de caixa já está liberado.', 'success', opened)
          onClose()
        }}
        onClose={onClose}
      />
    )
  return (
    <CloseRegisterDialog
      key={session.id}
      operator={operator}
      session={session}
      figures={figuresOf(status)}
      known={answer.data !== undefined && !answer.error}
      reading={reading}
      onClosed={(closed, { message, tone }) => {
        changed(message, tone)
        if (closed.restricted) onClose()
        else setResult(closed)
      }}
      onClose={onClose}
    />
  )
}
