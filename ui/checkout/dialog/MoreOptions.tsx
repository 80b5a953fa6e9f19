import { maskCpfCnpj } from '../../../common/documents'
import { idOf, textOf } from '../../../common/fields'
import { isPaying } from '../../pos/payments/paying'
import { guestWindows, openWindow } from '../../pos/windows'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { printConference } from '../../tables/till/conference'
import { askInvoiceCustomer } from './invoice-customer'
import { Fold } from './SaleSummary'
import type { Checkout } from './use-checkout'

/** What a sale needs now and then: its customer and who stands on its document. */
export function MoreOptions({ checkout }: { checkout: Checkout }) {
  const { state, busy, draft, fiscal, keys } = checkout
  const { customer } = draft
  const invoice = fiscal.production && guestWindows.recipient
  return (
    <Fold title="Mais opções da venda">
      <div className="menu">
        {invoice && (
          <MenuEntry
            small={draft.cpfRequested && customer.document ? maskCpfCnpj(customer.document) : 'Com ou sem CPF'}
            shortcut={keys.cpf_invoice}
            onClick={askInvoiceCustomer}
          >
            {fiscal.services ? 'NFS-e / serviço' : 'Cupom fiscal'}
          </MenuEntry>
        )}
        {guestWindows.customer && (
          <>
            <MenuEntry
              small={(idOf(customer.id) && textOf(customer.name)) || 'Cadastro da loja'}
              shortcut={keys.select_customer}
              onClick={() => openWindow('customer', { customerMode: 'select' })}
            >
              Selecionar cliente
            </MenuEntry>
            <MenuEntry small="Novo cadastro" onClick={() => openWindow('customer', { customerMode: 'create' })}>
              Cadastrar cliente
            </MenuEntry>
          </>
        )}
        <MenuEntry
          small={draft.tableId ? 'Comanda com horários' : 'Venda antes de concluir'}
          disabled={busy || !draft.cart.length}
          onClick={printConference}
        >
          Conferência
        </MenuEntry>
        <MenuEntry
          small="Funcionário, admin ou cliente"
          disabled={busy || isPaying(state) || !draft.cart.length}
          onClick={() => openWindow('consumption')}
        >
          Consumo interno
        </MenuEntry>
      </div>
    </Fold>
  )
}
