/*
 * Lets the cashier pick a payment method that is not among the quick ones. OtherMethodsWindow
 * selects the methods and applies the choice to the active payment row; the list below it does the
 * searching and drawing and knows nothing of the till, since labels, icons and the reaction to a
 * click are handed in.
 */
import type { LucideIcon } from 'lucide-react'
import { useState } from 'react'
import { asPaymentKind, type PaymentKind } from '../../../../common/selling/payment-kinds'
import { isConfirmed } from '../../../pos/figures'
import { methodIcon } from '../../../pos/payments/method-looks'
import { chargeOf } from '../../../pos/payments/paying'
import { quickPaymentMethods } from '../../../pos/payments/quick-payments'
import type { PosPaymentMethod } from '../../../pos/types'
import { closeWindow } from '../../../pos/windows'
import { Button } from '../../../shell/kit/buttons/Button'
import { MenuEntry } from '../../../shell/kit/choices/MenuEntry'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { SearchInput } from '../../../shell/kit/fields/SearchInput'
import { foldWords } from '../../../shell/words/formats'
import { paymentProviderLabel } from '../../charge/methods'
import { setPaymentRowMethod } from '../../sale/payment/rows'
import { useCheckout } from '../use-checkout'

/** The shop's own ways of being paid, which have no key. */
export function OtherMethodsWindow() {
  const { state, methods, active, activeMethod, figures } = useCheckout()
  // No method can be swapped while the state holds a charge. The return stands after useCheckout
  // because React needs the same hooks on each render.
  if (chargeOf(state)) return null
  // The filter below uses includes, which compares objects by identity: it works only as long as
  // quickPaymentMethods returns the very objects from methods, not copies.
  const quick = quickPaymentMethods(methods)
  return (
    <Modal
      title="Outras formas de pagamento"
      topLayer
      closeOnBackdrop
      onClose={closeWindow}
      footer={
        <>
          <small className="quiet start">Os métodos principais continuam sempre visíveis no checkout.</small>
          <Button onClick={closeWindow}>Voltar</Button>
        </>
      }
    >
      <PaymentOptions510
        methods={methods.filter(method => !quick.includes(method))}
        selected={activeMethod}
        disabled={!active || isConfirmed(active)}
        label={method => paymentProviderLabel(method, state.paymentConfig)}
        icon={methodIcon}
        onSelect={method => {
          // The row is chosen by its index at the time of the render, and the window closes right
          // after the change.
          setPaymentRowMethod(figures.activeRowIndex, method.id)
          closeWindow()
        }}
      />
    </Modal>
  )
}

/**
 * Typed as a full Record, so a new PaymentKind won't compile until it has a hint here.
 */
const kindHints: Record<PaymentKind, string> = {
  cash: 'Recebimento manual',
  credit_card: 'Crédito e parcelas',
  debit_card: 'Débito na maquininha',
  voucher: 'Voucher ou vale',
  pix: 'Pix configurado',
  credit: 'Recebimento manual',
  custom: 'Recebimento manual',
}

type PaymentOptionsProps = {
  methods: readonly PosPaymentMethod[]
  selected?: PosPaymentMethod
  /**
   * Blocks only the entries; the search field stays usable.
   */
  disabled?: boolean
  /**
   * Supplies both the text shown and the text searched, so a method is found by the name the
   * cashier sees.
   */
  label(method: PosPaymentMethod): string
  icon(method: PosPaymentMethod): LucideIcon
  onSelect(method: PosPaymentMethod): void
}

function PaymentOptions510({ methods, selected, disabled, label, icon, onSelect }: PaymentOptionsProps) {
  const [search, setSearch] = useState('')
  // Label and search text go through the same foldWords, so both are compared in the same form. A
  // match anywhere in the label counts, not just at its start.
  const found = methods.filter(method => foldWords(label(method)).includes(foldWords(search)))
  return (
    <>
      <SearchInput
        label="Pesquisar forma de pagamento"
        placeholder="Ex.: vale, transferência ou nome da maquininha"
        autoFocus
        value={search}
        onChange={setSearch}
      />
      <small className="quiet">{found.length} forma(s) disponível(is)</small>
      <div className="menu">
        {found.map(method => (
          <MenuEntry
            key={method.id}
            icon={icon(method)}
            small={kindHints[asPaymentKind(method.kind)]}
            aria-pressed={method.id === selected?.id}
            disabled={disabled}
            onClick={() => onSelect(method)}
          >
            {label(method)}
          </MenuEntry>
        ))}
      </div>
      {!found.length && <p>Nenhuma forma encontrada. Tente outro nome.</p>}
    </>
  )
}
