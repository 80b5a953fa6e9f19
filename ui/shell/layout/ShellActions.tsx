import { Bell } from 'lucide-react'
import { IconButton } from '../kit/buttons/IconButton'
import { MoreMenu } from './menu/MoreMenu'
import { useShell } from './shell'

/** The right end of every head, the selling screen's too: who works here, how the cloud is, notices and the rest. */
export function ShellActions() {
  const { operator, connection, notices } = useShell('operator', 'connection', 'notices')
  return (
    <>
      <p className="two online" data-connection={connection.state} title={connection.title}>
        <strong>{operator.name}</strong>
        <small className="quiet">{connection.label}</small>
      </p>
      <IconButton icon={Bell} label="Avisos" count={notices.unread} onClick={notices.open} />
      <MoreMenu />
    </>
  )
}
