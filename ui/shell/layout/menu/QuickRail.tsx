import { LayoutGrid } from 'lucide-react'
import { Link, useLocation } from 'react-router'
import { interfaceVersion } from '../../interface-version'
import { Icon } from '../../kit/buttons/Icon'
import { IconButton } from '../../kit/buttons/IconButton'
import { toggleMenu, useLayer } from '../layer'
import { useShell } from '../shell'

/** The functions that this shop uses most, always in sight. */
export function QuickRail() {
  const menuOpen = useLayer(({ open }) => open === 'menu')
  const { branding, connection, quickBar, runQuickAction } = useShell(
    'branding',
    'connection',
    'quickBar',
    'runQuickAction',
  )
  const { pathname } = useLocation()
  return (
    <nav className="nav" aria-label="Acesso rápido">
      <button
        type="button"
        className="icon-btn"
        aria-label="Abrir menu completo"
        title="Abrir menu completo"
        aria-expanded={menuOpen}
        onClick={toggleMenu}
      >
        <img src={branding.logoUrl || './favicon.svg'} alt="" width="28" />
      </button>
      {quickBar.map(({ id, label, route, Icon: icon }) =>
        route ? (
          <Link
            key={id}
            to={route}
            className="icon-btn"
            data-quick-label={label}
            aria-label={label}
            aria-current={pathname === route ? 'page' : undefined}
            onClick={event => {
              event.preventDefault()
              runQuickAction(id)
            }}
          >
            <Icon of={icon} />
          </Link>
        ) : (
          <button
            key={id}
            type="button"
            className="icon-btn"
            data-quick-label={label}
            aria-label={label}
            onClick={() => runQuickAction(id)}
          >
            <Icon of={icon} />
          </button>
        ),
      )}
      <IconButton icon={LayoutGrid} label="Todas as funções" onClick={toggleMenu} />
      <p className="online" data-connection={connection.state} title={`Versão instalada ${interfaceVersion}`}>
        <small className="quiet">
          {connection.state === 'offline' ? 'Offline' : 'Conectado'} v{interfaceVersion}
        </small>
      </p>
    </nav>
  )
}
