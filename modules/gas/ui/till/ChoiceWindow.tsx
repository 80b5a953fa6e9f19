/*
 * Offers the ways of serving a sale as menu entries, in two settings that share one list.
 * ChoiceWindow shows all three and marks the mode that modeOf reads from the current draft;
 * QuickDelivery shows the two deliveries, marks none, and closes the window after the choice.
 */
import { Store, Truck, Wallet } from 'lucide-react'
import { usePos } from '../../../../ui/pos/state'
import { closeWindow } from '../../../../ui/pos/windows'
import { MenuEntry } from '../../../../ui/shell/kit/choices/MenuEntry'
import { Modal } from '../../../../ui/shell/kit/dialogs/Modal'
import { applyDeliveryQuickChoice, type DeliveryMode, modeOf, selectPosFulfilmentMode } from './mode'

/**
 * Entries are drawn in this order, whatever the order of the modes in among.
 */
const choices = [
  { mode: 'store', icon: Store, label: 'Pagamento agora', small: 'Venda normal no caixa' },
  { mode: 'paid', icon: Wallet, label: 'Entrega · pagar agora', small: 'Receber antes da saída' },
  { mode: 'later', icon: Truck, label: 'Pagar na entrega', small: 'Salvar pendente e combinar troco' },
] as const

/**
 * Without chosen, aria-pressed is undefined and left off the buttons, so they read as plain
 * actions and not as toggles.
 */
type Choice = { among: readonly DeliveryMode[]; chosen?: DeliveryMode; onChoose(mode: DeliveryMode): void }

/**
 * The pressed entry is also what the initialFocus selector of ChoiceWindow looks for: losing
 * aria-pressed here would lose the focus there.
 */
const Entries = ({ among, chosen, onChoose }: Choice) =>
  choices
    .filter(({ mode }) => among.includes(mode))
    .map(({ mode, icon, label, small }) => (
      <MenuEntry
        key={mode}
        icon={icon}
        small={small}
        aria-pressed={chosen && mode === chosen}
        onClick={() => onChoose(mode)}
      >
        {label}
      </MenuEntry>
    ))

/** A way of paying was pressed for something that is to be brought. An Enter out of habit leaves it as it was begun. */
export const ChoiceWindow = () => (
  <Modal
    title="Quando o cliente vai pagar?"
    topLayer
    closeOnBackdrop
    initialFocus=".menu [aria-pressed='true']"
    onClose={closeWindow}
  >
    <p>Escolha o atendimento. O recebimento será confirmado na próxima etapa.</p>
    <div className="menu">
      <Entries
        among={['store', 'paid', 'later']}
        chosen={usePos(({ draft }) => modeOf(draft))}
        onChoose={applyDeliveryQuickChoice}
      />
    </div>
  </Modal>
)

/**
 * Handles a choice made in the window that holds QuickDelivery: the mode is set first, then that
 * window is closed.
 */
function bringInstead(mode: DeliveryMode): void {
  selectPosFulfilmentMode(mode)
  closeWindow()
}

/** Among the ways of paying at the counter: the customer wants it brought. */
export const QuickDelivery = () => <Entries among={['paid', 'later']} onChoose={bringInstead} />
