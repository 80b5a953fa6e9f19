import { Store, Truck, Wallet } from 'lucide-react'
import { closeWindow } from '../../../../ui/pos/windows'
import { MenuEntry } from '../../../../ui/shell/kit/choices/MenuEntry'
import { Modal } from '../../../../ui/shell/kit/dialogs/Modal'
import { applyDeliveryQuickChoice } from './mode'

const choices = [
  { mode: 'store', icon: Store, label: 'Pagamento agora', small: 'Venda normal no caixa' },
  { mode: 'paid', icon: Wallet, label: 'Entrega · pagar agora', small: 'Receber antes da saída' },
  { mode: 'later', icon: Truck, label: 'Pagar na entrega', small: 'Salvar pendente e combinar troco' },
] as const

/** A way of paying was pressed for something that is to be brought. */
export const ChoiceWindow = () => (
  <Modal title="Quando o cliente vai pagar?" topLayer closeOnBackdrop initialFocus=".menu button" onClose={closeWindow}>
    <p>Escolha o atendimento. O recebimento será confirmado na próxima etapa.</p>
    <div className="menu">
      {choices.map(({ mode, icon, label, small }) => (
        <MenuEntry key={mode} icon={icon} small={small} onClick={() => applyDeliveryQuickChoice(mode)}>
          {label}
        </MenuEntry>
      ))}
    </div>
  </Modal>
)
