/*
 * Draws the payment step of the checkout: surcharge and discount buttons, the division into parts,
 * the list of methods and a panel for the part being paid. Its components read the one checkout
 * object handed down from PaymentStep and keep no state of their own. Clicks change the payment
 * rows, the till state or the open window, and the new figures come back through checkout.
 * figures.activeRowIndex ties it together: the heading, the method list and the panel all refer to
 * that row.
 */
import { CalendarClock, Check, Plus, Wallet } from 'lucide-react'
import { positive } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { calculatePaymentMethodFee } from '../../../../common/pricing/method-fees'
import { isConfirmed } from '../../../pos/figures'
import { MAX_PAYMENT_ROWS } from '../../../pos/payments/allocation'
import { methodHint, methodIcon, pixModeOf } from '../../../pos/payments/method-looks'
import { isWorking } from '../../../pos/payments/paying'
import { quickPayments, usualMethod } from '../../../pos/payments/quick-payments'
import { setPos } from '../../../pos/state'
import type { PaymentRow, PosPaymentMethod } from '../../../pos/types'
import { openWindow, useWindows } from '../../../pos/windows'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { MenuEntry } from '../../../shell/kit/choices/MenuEntry'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Notice } from '../../../shell/kit/notices/Notice'
import { openTablePartialPayment } from '../../../tables/partial/pay'
import { paymentMethodForRow, paymentProviderLabel } from '../../charge/methods'
import { hasAgreedTotal } from '../../sale/adjustments'
import { deliversHere, neighbours } from '../../sale/neighbours'
import {
  addPaymentRow,
  useSinglePayment as payInOneWay,
  splitPaymentInTwo,
  startCreditOnPaymentRow,
} from '../../sale/payment/rows'
import { surchargeName, surchargeShortName } from '../surcharge-name'
import type { Checkout } from '../use-checkout'
import { CashPanel } from './CashPanel'
import { chooseRowMethod } from './choose-row-method'
import { Installments } from './Installments'

/**
 * The whole checkout is passed instead of single values, so that sibling components work from the
 * same figures within a render.
 */
type Props = { checkout: Checkout }

/** How the sale is paid: in one way, or in several, one after the other. */
export function PaymentStep({ checkout }: Props) {
  const { state, rows, several, active, activeMethod, figures, fiscal } = checkout
  // Counted from 0, hence the + 1 in the heading: index 1 of three rows reads "Pagamento 2 de 3".
  const index = figures.activeRowIndex
  // The heading checks rows.length first because every() is true for an empty list and would
  // announce a received payment where there is none. The key on CashPanel makes React mount a
  // fresh panel for another part, so local state of one part does not carry over to the next.
  return (
    <div className="payment">
      <AtTheDoor checkout={checkout} />
      {fiscal.creditFiscal && <CreditDocument choice={state.creditFiscalChoice} />}
      <header>
        <h3>
          {rows.length > 0 && rows.every(isConfirmed)
            ? 'Pagamento recebido'
            : several
              ? `Pagamento ${index + 1} de ${rows.length}`
              : 'Como o cliente vai pagar?'}
        </h3>
        <Adjustments checkout={checkout} />
        <Division checkout={checkout} />
      </header>
      {several && <Parts checkout={checkout} />}
      <div className="how">
        <Methods checkout={checkout} />
        {active && activeMethod?.kind === 'cash' ? (
          <CashPanel key={index} row={active} index={index} />
        ) : (
          active && activeMethod && <OtherPanel checkout={checkout} row={active} method={activeMethod} />
        )}
      </div>
    </div>
  )
}

/** Sold at the counter, or brought to the customer; where nobody drives there is nothing to choose. */
export function AtTheDoor({ checkout }: Props) {
  // The panel is optional: without neighbours.gas, or when deliversHere turns the sale down,
  // nothing is drawn.
  const Panel = neighbours.gas?.Panel
  return Panel && deliversHere(checkout.state) ? <Panel checkout={checkout} /> : null
}

/** Discount and extra costs, each with what it comes to. */
export function Adjustments({ checkout }: Props) {
  const { state, draft, figures } = checkout
  const { paymentLocked: locked, saleSurchargeAmount: surcharge } = figures
  // A fixed surcharge counts as 0 percent here, which keeps the percentage out of the button's
  // hint.
  const percent = draft.surchargeMode === 'fixed' ? 0 : positive(draft.surchargeValue)
  // Stricter in its own way than hasAgreedTotal, which governs the discount button: here a source
  // of any type but 'technical' blocks the surcharge. The two buttons can therefore differ for the
  // same sale, and changing one test leaves the other as it is.
  const agreed = state.source !== null && state.source.type !== 'technical'
  const agreedHint = 'O valor deste pedido já veio definido pela origem'
  const lockedHint = 'Bloqueado porque uma parte do pagamento já foi confirmada'
  // Written the Brazilian way with at most two decimals: 2.5 becomes " • 2,5%", and 3 becomes " •
  // 3%".
  const ofPercent = percent > 0 ? ` • ${percent.toLocaleString('pt-BR', { maximumFractionDigits: 2 })}%` : ''
  // In both hints the agreed value is tested before the lock, so a sale to which both apply names
  // its origin as the reason. The discount button's hint mentions a PIN, but the click only opens
  // the window.
  return (
    <>
      <Button
        look="ghost"
        disabled={locked || hasAgreedTotal(state)}
        aria-pressed={draft.manualDiscount > 0}
        title={
          hasAgreedTotal(state)
            ? agreedHint
            : locked
              ? lockedHint
              : 'Aplicar desconto com PIN do proprietário ou administrador'
        }
        onClick={() => openWindow('discount')}
      >
        Desconto{draft.manualDiscount > 0 && ` ${currency(draft.manualDiscount)}`}
      </Button>
      <Button
        look="ghost"
        disabled={locked || agreed}
        aria-pressed={surcharge > 0}
        title={
          agreed
            ? agreedHint
            : locked
              ? lockedHint
              : surcharge > 0
                ? `${surchargeName(draft)}: + ${currency(surcharge)}${ofPercent}`
                : 'Cobrar frete, embalagem, taxa ou outro custo separado'
        }
        onClick={() => openWindow('surcharge')}
      >
        {surcharge > 0 ? `${surchargeShortName(draft)} + ${currency(surcharge)}` : 'Frete / taxa'}
      </Button>
    </>
  )
}

/** One way to pay, or several. */
function Division({ checkout }: Props) {
  // The order of the three cases matters: a table with a single payment row is caught first and
  // never gets the plain split button, and the last return is reached only when there are several
  // rows.
  const { several, methods, figures, rows, isTable } = checkout
  // One confirmed row is enough to close this way, since partial receiving of a table is offered
  // only before anything has been confirmed here.
  if (!several && isTable)
    return (
      <Button look="ghost" disabled={rows.some(isConfirmed)} onClick={openTablePartialPayment}>
        Receber parcial da mesa
      </Button>
    )
  // Without an active method there is nothing to split into, and the hint then says so. every()
  // also disables the button when there are no rows at all.
  if (!several)
    return (
      <Button
        look="ghost"
        disabled={!methods.length || rows.every(isConfirmed)}
        title={methods.length ? 'Receber uma parte e descontar do saldo' : 'Ative uma forma de pagamento para receber'}
        onClick={splitPaymentInTwo}
      >
        Dividir pagamento
      </Button>
    )
  // The handler is the same splitPaymentInTwo as for a first split, so it is also called on a
  // payment that already has several rows. splitConfirmed changes only the label.
  return (
    <Button look="ghost" onClick={splitPaymentInTwo}>
      {figures.splitConfirmed ? 'Editar pagamentos parciais' : 'Editar valores e formas'}
    </Button>
  )
}

/** The parts of the payment, each with its state. */
function Parts({ checkout }: Props) {
  const { state, rows, figures } = checkout
  // No part can be added once the limit is reached or nothing is left open. A running charge
  // blocks adding as well, but is tested at the button because it also blocks the return to one
  // method.
  const full = rows.length >= MAX_PAYMENT_ROWS || rows.every(isConfirmed)
  return (
    <fieldset className="tabs" aria-label="Partes do pagamento">
      {rows.map((row, index) => {
        // A confirmed part can't be selected again: its button is disabled and shows a check mark
        // instead of its number.
        const done = isConfirmed(row)
        // activeRowIndex may point at a confirmed row, for instance when all are confirmed; such a
        // row is not marked as the current step.
        const current = index === figures.activeRowIndex && !done
        return (
          <button
            // biome-ignore lint/suspicious/noArrayIndexKey: a part is its place.
            key={index}
            type="button"
            className={done ? 'success' : undefined}
            disabled={done}
            aria-current={current ? 'step' : undefined}
            onClick={() => setPos({ selectedRow: index })}
          >
            {done ? <Icon of={Check} /> : index + 1}
            <span className="two">
              {paymentProviderLabel(paymentMethodForRow(row), state.paymentConfig)}
              <small>
                {currency(row.amount)}
                {done && ' • confirmado'}
              </small>
            </span>
          </button>
        )
      })}
      <button type="button" disabled={full || isWorking(state)} onClick={addPaymentRow}>
        <Icon of={Plus} />
        Adicionar outra forma
      </button>
      {!rows.some(isConfirmed) && (
        <button type="button" disabled={isWorking(state)} onClick={payInOneWay}>
          Usar uma forma
        </button>
      )}
    </fieldset>
  )
}

/**
 * Offers the ways to pay the active part: the quick methods with their shortcut keys, then the
 * installment booklet, then one entry that opens a window with the remaining methods. All entries
 * share one condition for being disabled.
 */
function Methods({ checkout }: Props) {
  const { state, methods, active, activeMethod, figures, keys } = checkout
  const index = figures.activeRowIndex
  // creditMode belongs to the windows and not to the row, so the row's own method is checked too;
  // otherwise a mode left over from before would press the booklet entry on a part paid by card.
  // The hook stands first in the expression so that it runs on each render.
  const booklet = useWindows(({ creditMode }) => creditMode === 'booklet') && activeMethod?.kind === 'credit'
  const quick = quickPayments(methods)
  // Compared by id against the quick entries, so a method appears either with a key of its own or
  // behind the last entry, not in both places.
  const others = methods.filter(method => !quick.some(entry => entry.method.id === method.id))
  // When the active part uses one of the remaining methods, the last entry shows that method's
  // name in place of the general label.
  const chosenOther = others.find(({ id }) => id === activeMethod?.id)
  // Methods can't be changed without an active row, after its confirmation, or while a charge is
  // being worked on, since the row would then no longer match what is charged.
  const fixed = !active || isConfirmed(active) || isWorking(state)
  return (
    <div className="menu">
      {quick.map(({ method, action }) => (
        <MenuEntry
          key={method.id}
          icon={methodIcon(method)}
          small={methodHint(method, state.paymentConfig)}
          shortcut={keys[action]}
          aria-pressed={method.id === activeMethod?.id && !booklet}
          disabled={fixed}
          onClick={() => chooseRowMethod(method, index)}
        >
          {paymentProviderLabel(method, state.paymentConfig)}
        </MenuEntry>
      ))}
      {usualMethod(methods, 'credit') && (
        <MenuEntry
          icon={CalendarClock}
          small="Cliente, parcelas, juros opcionais e PDF"
          tag="GERAR"
          aria-pressed={booklet}
          disabled={fixed}
          onClick={() => startCreditOnPaymentRow(index)}
        >
          Carnê parcelado
        </MenuEntry>
      )}
      {others.length > 0 && (
        <MenuEntry
          icon={Wallet}
          small="Selecionar ou trocar forma cadastrada"
          tag={String(others.length)}
          aria-pressed={Boolean(chosenOther)}
          disabled={fixed}
          onClick={() => openWindow('other-methods')}
        >
          {chosenOther ? paymentProviderLabel(chosenOther, state.paymentConfig) : 'Outras formas'}
        </MenuEntry>
      )}
    </div>
  )
}

/** A part that is not paid in cash: what it comes to, in how many installments, and what it costs the shop. */
function OtherPanel({ checkout, row, method }: Props & { row: PaymentRow; method: PosPaymentMethod }) {
  const { state, several, figures } = checkout
  // Worked out from this part's amount and not from the sale's total. Another choice in
  // Installments changes row.installments and with it the fee and net amount on the next render.
  const { feeAmount, netAmount } = calculatePaymentMethodFee(method, row.amount, row.installments)
  return (
    <div className="cash">
      <p>
        <span className="two">
          {paymentProviderLabel(method, state.paymentConfig)}
          <small className="quiet">{several ? 'Valor desta forma' : 'Valor total da venda'}</small>
        </span>
        <b>{moneyText(row.amount)}</b>
      </p>
      {method.kind === 'credit_card' && <Installments row={row} index={figures.activeRowIndex} />}
      <small className="quiet">
        {feeAmount > 0
          ? `Taxa prevista ${currency(feeAmount)} • líquido ${currency(netAmount)}`
          : 'Sem taxa nesta forma'}
      </small>
      {isConfirmed(row) ? (
        <Notice type="success">Recebimento confirmado. Conclua a venda: nada será cobrado de novo.</Notice>
      ) : (
        method.kind === 'pix' && <PixNote checkout={checkout} row={row} method={method} />
      )}
    </div>
  )
}

/**
 * Tells the cashier beforehand what concluding a Pix part will do. It only reads the configuration
 * and starts no charge itself.
 */
function PixNote({ checkout, row, method }: Props & { row: PaymentRow; method: PosPaymentMethod }) {
  const { paymentConfig: config } = checkout.state
  const mode = pixModeOf(method, config)
  // The mode alone is not enough: without a connected account the promise of an automatic
  // confirmation is not shown.
  if (mode === 'mercado_pago' && config.mercadoPagoConnected)
    return (
      <Notice>
        Ao concluir, o QR Code é gerado com o valor exato. O pagamento confirma sozinho e pode ficar aguardando no canto
        enquanto você registra outra venda.
      </Notice>
    )
  // The amount named is that of the row, so with 100 split into 60 and 40 the note for the second
  // part says 40. Without a Pix key there is no note.
  if (mode === 'manual' && config.pixKey)
    return (
      <Notice>Ao concluir, será exibido o QR Code de {currency(row.amount)}, somente desta parte do pagamento.</Notice>
    )
  // Also reached when a mode is chosen but its connection or key is absent.
  return null
}

/** A sale on store credit is paid later; its document may wait until then. */
export function CreditDocument({ choice }: { choice: null | 'now' | 'paid' | 'later' }) {
  // Only one button can be pressed, as all three compare with the same choice; while it is null,
  // none is.
  const pick = (value: 'now' | 'paid' | 'later', label: string) => (
    <button type="button" aria-pressed={choice === value} onClick={() => setPos({ creditFiscalChoice: value })}>
      {label}
    </button>
  )
  // The tabIndex of -1 lets code move the focus to the group without making the group itself a
  // stop for the Tab key.
  return (
    <fieldset className="credit-document" tabIndex={-1}>
      <legend>
        <strong>Boleto / fiado: quando emitir a nota?</strong>
      </legend>
      <small className="quiet">
        Emitir agora, agendar para a quitação integral ou solicitar depois em Vendas. A nota sai uma vez, na venda
        original; parcelas não geram notas duplicadas.
      </small>
      <div className="tabs">
        {pick('now', 'Sim, emitir agora')}
        {pick('paid', 'Ao quitar boleto / fiado')}
        {pick('later', 'Depois, em Vendas')}
      </div>
    </fieldset>
  )
}
