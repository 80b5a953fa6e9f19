import { maskCpfCnpj } from '../../../common/documents'
import { idOf, textOf } from '../../../common/pricing/fields'
import { Kbd } from '../../shell/kit/buttons/Kbd'
import { guestWindows, openWindow } from '../sale/windows'
import { askInvoiceCustomer } from './invoice-customer'
import { Fold } from './SaleSummary'
import type { useCheckout } from './use-checkout'

type OptionProps = { title: string; small: string; shortcut?: string; onPress(): void }

const Option = ({ title, small, shortcut, onPress }: OptionProps) => (
  <button type="button" onClick={onPress}>
    <span className="two">
      {title}
      <small>{small}</small>
    </span>
    <Kbd>{shortcut}</Kbd>
  </button>
)

/** What a sale needs now and then: its customer and who stands on its document. */
export function MoreOptions({ checkout }: { checkout: ReturnType<typeof useCheckout> }) {
  const { draft, fiscal, keys } = checkout
  const { customer } = draft
  const invoice = fiscal.production && guestWindows.recipient
  // TODO(printing): "Conferência" prints the sale before it is concluded.
  // TODO(finance): "Consumo interno" books the cart as used by the shop itself.
  if (!invoice && !guestWindows.customer) return null
  return (
    <Fold title="Mais opções da venda">
      <div className="menu">
        {invoice && (
          <Option
            title={fiscal.services ? 'NFS-e / serviço' : 'Cupom fiscal'}
            small={draft.cpfRequested && customer.document ? maskCpfCnpj(customer.document) : 'Com ou sem CPF'}
            shortcut={keys.cpf_invoice}
            onPress={askInvoiceCustomer}
          />
        )}
        {guestWindows.customer && (
          <>
            <Option
              title="Selecionar cliente"
              small={(idOf(customer.id) && textOf(customer.name)) || 'Cadastro da loja'}
              shortcut={keys.select_customer}
              onPress={() => openWindow('customer', { customerMode: 'select' })}
            />
            <Option
              title="Cadastrar cliente"
              small="Novo cadastro"
              onPress={() => openWindow('customer', { customerMode: 'create' })}
            />
          </>
        )}
      </div>
    </Fold>
  )
}
