import { BookOpen, RefreshCw } from 'lucide-react'
import { useLocation } from 'react-router'
import { operatorHasPermission } from '../../../common/people/roles'
import { SavedCompanySwitcher } from '../../access/gates/account/SavedCompanySwitcher'
import { AssistantButton } from '../../help/assistant/AssistantButton'
import { UpdatePanel } from '../../updates/UpdateNotice'
import { IconButton } from '../kit/buttons/IconButton'
import { notify } from '../kit/notices/notify'
import { besideTitle } from './BesideTitle'
import { ShellActions } from './ShellActions'
import { openCashSessionOf, useShell } from './shell'
import { pageSubtitle, pageTitle, registerName, shopName } from './titles'

/** Where one is, and what belongs to the till and the person rather than to the screen below. */
export function Header() {
  const { branding, cash, menu, operator, switching, sync, startTour, vertical } = useShell(
    'branding',
    'cash',
    'menu',
    'operator',
    'switching',
    'sync',
    'startTour',
    'vertical',
  )
  const { pathname } = useLocation()
  const open = !!openCashSessionOf(cash.status)
  return (
    <header className="bar">
      <h1 title={`${shopName(branding)} • ${registerName(branding)}\n${pageSubtitle(pathname, vertical)}`}>
        {pageTitle(pathname, menu)}
      </h1>
      <div id={besideTitle} className="beside-title" />
      <UpdatePanel notify={notify} />
      {!operator.maintenance && <SavedCompanySwitcher />}
      {cash.openDialog && operatorHasPermission(operator, 'cash') && (
        <button
          // Another button once the till is open: the focus must not come back to it, or the next Enter begins to close.
          key={String(open)}
          type="button"
          className="btn ghost"
          disabled={!cash.known}
          onClick={cash.openDialog}
        >
          <span className="two">
            <small>{cash.known ? (open ? 'CAIXA ABERTO' : 'CAIXA FECHADO') : 'VERIFICANDO'}</small>
            {cash.known ? (open ? 'Fechar caixa' : 'Abrir caixa') : 'Carregando'}
          </span>
        </button>
      )}
      {switching && (
        <button type="button" className="btn ghost" onClick={switching.run}>
          <span className="two">
            <small>{switching.reason}</small>
            {switching.label}
          </span>
        </button>
      )}
      {startTour && <IconButton icon={BookOpen} label="Guia" onClick={startTour} />}
      <AssistantButton />
      <IconButton
        icon={RefreshCw}
        label={sync.busy ? 'Conferindo tudo' : 'Sincronizar tudo'}
        busy={sync.busy}
        onClick={sync.run}
      />
      <ShellActions />
    </header>
  )
}
