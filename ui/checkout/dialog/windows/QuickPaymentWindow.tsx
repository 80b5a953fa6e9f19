import { CalendarClock, Split, Wallet } from 'lucide-react'
import { useEffect, useRef } from 'react'
import { flushSync } from 'react-dom'
import { currency } from '../../../../common/money'
import { isWithinCode } from '../../../pos/cart/scanner-ear'
import { methodIcon, quickMethodHint } from '../../../pos/payments/method-looks'
import { chargeOf } from '../../../pos/payments/paying'
import { quickPayments, usualMethod } from '../../../pos/payments/quick-payments'
import { closeWindow, openWindow } from '../../../pos/windows'
import { Kbd } from '../../../shell/kit/buttons/Kbd'
import { MenuEntry } from '../../../shell/kit/choices/MenuEntry'
import { Modal } from '../../../shell/kit/dialogs/Modal'
import { paymentProviderLabel } from '../../charge/methods'
import { deliversHere, neighbours } from '../../sale/neighbours'
import { pickQuickPaymentMethod, splitPaymentInTwo, startCreditOnPaymentRow } from '../../sale/payment/rows'
import { useCheckout } from '../use-checkout'

/** A PIX is asked for outside at once; a scanner that pauses behind its first figure has gone on by then. */
const pixWaitMs = 600

/** A key that chooses something as soon as it is sure that it stands alone. */
type Choosing = { run(): void; at: number; waitMs: number; timer: number } | undefined

/** The next key is for what the choice leads to: a figure comes to the field there by itself, Enter has to be told. */
function goOn(choose: () => void, event: KeyboardEvent): void {
  flushSync(choose)
  if (event.key !== 'Enter') return
  event.preventDefault()
  event.stopImmediatePropagation()
  document.activeElement?.dispatchEvent(
    new KeyboardEvent('keydown', { key: 'Enter', code: event.code, bubbles: true, cancelable: true }),
  )
}

/** The first question of a payment, answered by one key. */
export function QuickPaymentWindow() {
  const { state, methods, rows, figures, keys } = useCheckout()
  const quick = quickPayments(methods)
  const others = methods.length - quick.length
  const Delivery = neighbours.gas?.Quick
  const booklet = !!usualMethod(methods, 'credit')
  const startBooklet = () => {
    closeWindow()
    startCreditOnPaymentRow(0)
  }

  const choosing = useRef<Choosing>(undefined)
  useEffect(() => () => clearTimeout(choosing.current?.timer), [])

  useEffect(() => {
    function onKey(event: KeyboardEvent) {
      if (event.ctrlKey || event.altKey || event.metaKey || event.repeat) return
      const before = choosing.current
      choosing.current = undefined
      clearTimeout(before?.timer)
      // A busy page hears this key before the clock of the one before has run out, which stood alone all the same.
      if (before && event.timeStamp - before.at > before.waitMs && !isWithinCode()) return goOn(before.run, event)
      const chosen = /^[1-9]$/.test(event.key) ? quick[Number(event.key) - 1] : undefined
      const run =
        event.key === 'Escape'
          ? closeWindow
          : event.key.toLowerCase() === 'c' && booklet
            ? startBooklet
            : chosen && (() => pickQuickPaymentMethod(chosen.method))
      if (!run) return
      event.preventDefault()
      event.stopPropagation()
      if (event.key === 'Escape') return run()
      // A scanned code is full of keys that choose something here: only one that stands alone does.
      if (isWithinCode()) return
      const waitMs = chosen?.kind === 'pix' ? pixWaitMs : 50
      choosing.current = { run, at: event.timeStamp, waitMs, timer: window.setTimeout(run, waitMs) }
    }
    // The window's keys come before all others of the page.
    window.addEventListener('keydown', onKey, true)
    return () => window.removeEventListener('keydown', onKey, true)
  })

  if (chargeOf(state)) return null
  return (
    <Modal
      title="Como o cliente vai pagar?"
      topLayer
      closeOnBackdrop
      initialFocus='.menu [aria-pressed="true"]'
      onClose={closeWindow}
      footer={
        <>
          <span className="quiet start">
            <Kbd>Esc</Kbd> fechar
          </span>
          <strong>Total {currency(figures.checkoutTotal)}</strong>
        </>
      }
    >
      <section className="quick-payment" aria-label="Recebimento rápido">
        <small className="quiet">{keys.finish_sale || 'F10'} • RECEBIMENTO RÁPIDO</small>
        <p>
          Use o mouse, o número ou a tecla exibida na forma. Dinheiro abre direto no valor recebido e calcula o troco.
        </p>
        <div className="menu">
          {quick.map(({ method, action }, at) => (
            <MenuEntry
              key={method.id}
              shortcut={keys[action] || String(at + 1)}
              icon={methodIcon(method)}
              small={quickMethodHint(method)}
              aria-pressed={rows[0]?.methodId === method.id}
              onClick={() => pickQuickPaymentMethod(method)}
            >
              {paymentProviderLabel(method, state.paymentConfig)}
            </MenuEntry>
          ))}
          {booklet && (
            <MenuEntry
              shortcut="C"
              icon={CalendarClock}
              small="Gerar capa, canhotos, QR Codes e PDF"
              onClick={startBooklet}
            >
              Carnê parcelado
            </MenuEntry>
          )}
          {others > 0 && (
            <MenuEntry
              shortcut="+"
              icon={Wallet}
              small={`${others} método(s) personalizado(s)`}
              onClick={() => openWindow('other-methods')}
            >
              Outras formas
            </MenuEntry>
          )}
          <MenuEntry
            icon={Split}
            small="Receba uma parte por vez; cada confirmação desconta do saldo automaticamente."
            disabled={!methods.length}
            onClick={splitPaymentInTwo}
          >
            Pagamento parcial
          </MenuEntry>
          {Delivery && deliversHere(state) && <Delivery />}
        </div>
      </section>
    </Modal>
  )
}
