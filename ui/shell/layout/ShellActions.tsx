/*
 * Draws the right end of a head: receipt status, the operator's name beside the cloud badge, the
 * training button, what the caller passes in, notices and the menu. It holds no state of its own,
 * and its values come through useShell.
 */
import { Bell } from 'lucide-react'
import type { ReactNode } from 'react'
import { ReceiptStatus521 } from '../../printing/ReceiptStatus521'
import { IconButton } from '../kit/buttons/IconButton'
import { MoreMenu } from './menu/MoreMenu'
import { useShell } from './shell'

/** The right end of every head, the selling screen's too: who works here, how the cloud is, notices and the rest. */
export function ShellActions({ children }: { children?: ReactNode }) {
  // The shell is asked for these four values by name, so another value needs its name in this call
  // too.
  const { operator, connection, notices, training } = useShell('operator', 'connection', 'notices', 'training')
  // The training button shows only if there is a choice and training is on, so it can only switch
  // training off.
  return (
    <>
      <ReceiptStatus521 />
      <p className="two online" data-connection={connection.state} title={connection.title}>
        <strong>{operator.name}</strong>
        <small className="quiet">{connection.label}</small>
      </p>
      {training.hasChoice && training.state?.trainingMode && (
        <button
          type="button"
          className="btn ghost warning"
          disabled={training.busy}
          onClick={() => training.change(false)}
        >
          <span className="two">
            <small>TREINAMENTO • SEM NOTA</small>
            {training.busy ? 'Confirmando...' : 'Ir para produção'}
          </span>
        </button>
      )}
      {children}
      <IconButton icon={Bell} label="Avisos" count={notices.unread} onClick={notices.open} />
      <MoreMenu />
    </>
  )
}
