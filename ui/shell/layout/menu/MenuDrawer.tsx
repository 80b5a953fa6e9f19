import { Copy, Keyboard } from 'lucide-react'
import { Link } from 'react-router'
import { accountSub } from '../../../../common/company/business-module'
import { roleLabels } from '../../../../common/people/roles'
import { rendererApi } from '../../client'
import { Icon } from '../../kit/buttons/Icon'
import { MenuEntry } from '../../kit/choices/MenuEntry'
import { Initials } from '../../kit/figures/Initials'
import { notify } from '../../kit/notices/notify'
import { labelOf } from '../../words/labels'
import { openLayer } from '../layer'
import { useShell } from '../shell'
import { FunctionMenuSearch } from './FunctionMenuSearch'

const codeFields = ['companyCode', 'company_code', 'tenantCode', 'tenant_code', 'customerCode', 'customer_code', 'code']

/** The number by which the company is known to whoever helps it. */
function companyCodeOf(account: Record<string, unknown>): string {
  const found = [account, accountSub(account)].flatMap(record => codeFields.map(field => record[field]))
  return found.map(code => String(code ?? '').trim()).find(Boolean) ?? ''
}

async function copyCode(code: string) {
  try {
    await rendererApi.invoke('clipboard:write', { text: code })
    notify(`Código da empresa #${code} copiado.`)
  } catch {
    notify('Não foi possível copiar o código da empresa.', 'error')
  }
}

const openMaker = (channel: 'publisher:open-site' | 'publisher:open-email') =>
  rendererApi.invoke(channel).catch(() => notify('Não foi possível abrir este endereço.', 'error'))

/** All functions, beside the quick ones. */
export function MenuDrawer({ onClose }: { onClose(): void }) {
  const { account, operator, menu } = useShell('account', 'operator', 'menu')
  const code = companyCodeOf(account)
  return (
    <>
      <button type="button" className="drawer-veil" aria-label="Fechar menu lateral" tabIndex={-1} onClick={onClose} />
      <aside className="drawer" aria-label="Menu principal">
        <FunctionMenuSearch items={menu} open onClose={onClose} />
        <footer className="menu">
          {menu.some(({ route }) => route === '/atalhos') && (
            <Link
              to="/atalhos"
              title="Escolher qualquer uma das funções para os doze acessos rápidos"
              onClick={onClose}
            >
              <Icon of={Keyboard} />
              <span className="two">
                Configurar acesso rápido<small className="quiet">Visão geral + até 12 funções</small>
              </span>
            </Link>
          )}
          <button
            type="button"
            disabled={!!account.maintenance}
            title={account.maintenance ? 'Perfil bloqueado durante o acesso técnico' : 'Abrir meu perfil'}
            onClick={() => openLayer('profile')}
          >
            <Initials of={operator.name} />
            <span className="two">
              {operator.name}
              <small className="quiet">{labelOf(roleLabels, operator.role) ?? operator.role} • Meu perfil</small>
            </span>
          </button>
          {code && (
            <MenuEntry
              icon={Copy}
              small={`#${code}`}
              title={`Copiar código da empresa #${code}`}
              onClick={() => copyCode(code)}
            >
              Código da empresa
            </MenuEntry>
          )}
          <p className="maker">
            <small className="quiet">DESENVOLVIDO POR</small>
            <button type="button" className="caption" onClick={() => openMaker('publisher:open-site')}>
              Velmaro
            </button>
            <button type="button" className="caption" onClick={() => openMaker('publisher:open-email')}>
              Contato
            </button>
          </p>
        </footer>
      </aside>
    </>
  )
}
