/*
 * Draws the pending charge from the till's state and offers the steps that fit its type. Panel
 * turns the charge, the time and the table into one set of words, which the parts below share, so
 * that they agree on what is being waited for. The buttons hand over to the functions for
 * confirming, giving up and parking, and are locked according to the stage in paying.at.
 * Confirming or cancelling a provider's PIX goes through the window state first, where a dialog
 * asks for a PIN.
 */
import { pixProviderName } from '../../../../common/selling/pix-providers'
import './charge.css'
import {
  Banknote,
  Check,
  CircleCheck,
  CloudOff,
  CreditCard,
  LoaderCircle,
  type LucideIcon,
  QrCode as PixIcon,
} from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { currency } from '../../../../common/money'
import { chargeOf } from '../../../pos/payments/paying'
import { printChoiceOf, setPrintChoice } from '../../../pos/print-choices'
import { usePos } from '../../../pos/state'
import type { PendingCharge } from '../../../pos/types'
import { closeWindow, openWindow, useWindows } from '../../../pos/windows'
import { Button } from '../../../shell/kit/buttons/Button'
import { Icon } from '../../../shell/kit/buttons/Icon'
import { Check as CheckBox } from '../../../shell/kit/choices/Check'
import { PinAuthorizationDialog } from '../../../shell/kit/dialogs/PinAuthorizationDialog'
import { Total } from '../../../shell/kit/figures/Total'
import { useNow } from '../../../shell/use-now'
import { ConfirmButton } from '../../dialog/ConfirmButton'
import { printSuggested, receiptPrintMode } from '../../sale/print-choice'
import { confirmManualCharge, confirmManualPixReceived, confirmPixWithAuthorization } from '../confirm'
import { cancelCurrentPix, changeCurrentPixMethod, leaveCharge, retryPix } from '../give-up'
import { canPark, parkCurrentPix } from '../parked/park'
import { chargeAmount, isByHand, isPix } from '../steps'
import { copyPixCode } from './copy-code'
import { QrCode } from './QrCode'
import { useTimeToRead } from './time-to-read'
import { chargeWords } from './words'

/**
 * Taken from chargeWords itself, so that a change to its result shows up as a type error in the
 * parts that use it.
 */
type Words = ReturnType<typeof chargeWords>
type Props = { charge: PendingCharge; words: Words }

/** The charge that is being waited for: what is collected, from whom it is awaited, and what can be done meanwhile. */
export function ChargePanel() {
  // Without a charge nothing is drawn. Panel is a component of its own so that its hooks run only
  // while there is a charge.
  const charge = usePos(chargeOf)
  return charge && <Panel charge={charge} />
}

function Panel({ charge }: { charge: PendingCharge }) {
  const panel = useRef<HTMLElement>(null)
  // Identifies the step, for example 'pix 81' with a payment id or 'manual-cash 1' for the second
  // part without one. The effect below runs again only when this text changes, not when other
  // fields of the same charge do.
  const awaited = `${charge.type} ${charge.paymentId ?? charge.index}`
  useTimeToRead(awaited, isPix(charge) ? 'pix' : 'inHand')
  // The next key belongs to the next step, also when another charge takes the place of this one.
  // biome-ignore lint/correctness/useExhaustiveDependencies: another charge is another step.
  useEffect(() => {
    // Looks for the marked button inside this panel only. A step without one, such as waiting for
    // a card, leaves the focus where it was.
    panel.current?.querySelector<HTMLElement>('[data-checkout-confirm]')?.focus({ preventScroll: true })
  }, [awaited])
  const table = usePos(state => state.draft.tableName)
  const words = chargeWords(charge, useNow(1000), table)
  // Only a provider's PIX can be lost in this sense. A charge of type 'pix-unavailable' is marked
  // offline separately below, unless it is taken by hand without a code.
  const lost = charge.type === 'pix' && charge.offline
  const icon = charge.approved ? Check : isPix(charge) ? (lost ? CloudOff : PixIcon) : CreditCard
  return (
    <section
      ref={panel}
      className="charge"
      aria-label="Pagamento em processamento"
      data-quorvo-blocking-ui="true"
      data-type={charge.type}
      data-approved={charge.approved || undefined}
      data-offline={lost || (charge.type === 'pix-unavailable' && !charge.manualWithoutQr) || undefined}
    >
      <div className="payment">
        <header className="charge-head">
          <Icon of={icon} />
          <p className="two">
            <small className="quiet">{words.eyebrow}</small>
            <strong>{words.title}</strong>
            <small>{words.line}</small>
          </p>
          <time>{words.time}</time>
        </header>
        {words.progress && <Progress words={words} />}
        {isPix(charge) && <PixContent charge={charge} words={words} />}
        {words.hand && (
          <div className="charge-hand">
            <small className="quiet">{words.hand.caption}</small>
            <strong>
              <Icon of={charge.type === 'manual-cash' ? Banknote : CreditCard} />
              {words.hand.method}
            </strong>
            <Total of={chargeAmount(charge)} />
            <small>{words.hand.text}</small>
          </div>
        )}
        {charge.type === 'point' && (
          <div className="charge-hand" aria-busy={!charge.approved || undefined}>
            <Icon of={charge.approved ? Check : LoaderCircle} />
            <strong>Conclua o pagamento no terminal conectado.</strong>
            <small>{words.terminal}</small>
          </div>
        )}
      </div>
      <aside className="summary">
        <State charge={charge} words={words} />
        <PrintChoice charge={charge} />
      </aside>
      <Actions charge={charge} words={words} />
      <Dialogs charge={charge} />
    </section>
  )
}

/**
 * Must be drawn only when words.progress is set, as Panel checks; the assertion below relies on
 * that.
 */
function Progress({ words: { progress, amount } }: { words: Words }) {
  const { step, of, percent, after } = progress!
  return (
    <div className="charge-progress">
      <p className="two">
        <strong>{step}</strong>
        <small className="quiet">{of}</small>
      </p>
      <progress max={100} value={percent} aria-label={`${step} ${of}`} />
      <p className="two">
        <strong>{amount}</strong>
        <small className="quiet">{after}</small>
      </p>
    </div>
  )
}

/**
 * Shows either the code or, when words.noCode is set, the reason why there is none. The button for
 * copying is also left out while a provider's PIX is offline, even if its text is still held, and
 * when there is no text to copy.
 */
function PixContent({ charge, words }: Props) {
  const { pix, type, offline } = charge
  return (
    <div className="charge-pix">
      {words.noCode ? (
        <div className="charge-state" role="status" aria-busy={charge.reconnecting || undefined}>
          <Icon of={charge.reconnecting ? LoaderCircle : charge.manualWithoutQr ? PixIcon : CloudOff} />
          <p className="two">
            <strong>{words.noCode.title}</strong>
            <small>{words.noCode.text}</small>
          </p>
        </div>
      ) : (
        <figure>
          <QrCode charge={charge} alt="QR Code Pix" waiting="Preparando QR Code..." />
          <figcaption>APONTE A CÂMERA DO BANCO</figcaption>
        </figure>
      )}
      <div className="charge-exact">
        <small className="quiet">VALOR EXATO</small>
        <Total of={chargeAmount(charge)} />
        <small>{words.exact}</small>
        {Boolean(pix?.copyPaste) && !(type === 'pix' && offline) && (
          <Button onClick={() => copyPixCode(pix!.copyPaste)}>Copiar código PIX</Button>
        )}
      </div>
    </div>
  )
}

function State({ charge, words }: Props) {
  // Approval comes before everything else. What is confirmed by hand has nothing to load, so only
  // the remaining charges get the turning icon, and aria-busy follows from that icon.
  const icon: LucideIcon = charge.approved ? Check : isByHand(charge) ? CircleCheck : LoaderCircle
  return (
    <div className="charge-state" role="status" aria-busy={icon === LoaderCircle || undefined}>
      <Icon of={icon} />
      <p className="two">
        <strong>{words.state}</strong>
        <small className="quiet">{words.advice}</small>
      </p>
    </div>
  )
}

function PrintChoice({ charge }: { charge: PendingCharge }) {
  const tabId = usePos(state => state.activeTabId)
  // A choice made earlier for this tab wins over the suggestion. With ?? a stored false counts as
  // a choice; || would replace it with the suggestion.
  const [print, setPrint] = useState(() => printChoiceOf(tabId) ?? printSuggested())
  // Of a guest's part it was asked before.
  if (receiptPrintMode() !== 'ask' || charge.approved || charge.tablePartial) return null
  return (
    <CheckBox
      checked={print}
      onChange={checked => {
        // The local state redraws the box, and the choice kept under the tab is what remains when
        // this panel is gone.
        setPrint(checked)
        setPrintChoice(tabId, checked)
      }}
    >
      Imprimir o cupom ao finalizar
    </CheckBox>
  )
}

/** The foot: what else can be done at the left, the next step in the corner. */
function Actions({ charge, words }: Props) {
  // The stage decides what can be pressed: 'waiting' leaves the buttons free, 'releasing' locks
  // those at the left and changes their label, and 'working' also shows the confirming button as
  // busy.
  const at = usePos(state => state.paying.at)
  const { type, approved, tablePartial } = charge
  const pix = isPix(charge)
  const busy = at === 'working'
  // Reconnecting locks the buttons as well, though the stage may still be 'waiting'.
  const blocked = at !== 'waiting' || Boolean(charge.reconnecting)
  // Worked out once for both places that offer parking, the left side and the corner. An offline
  // charge is not offered for it.
  const parkable = canPark(charge) && !charge.offline
  // A guest's part comes first, because leaving it leads back to the form of that part even when
  // it is collected by hand.
  const leave = tablePartial ? 'Voltar ao parcial' : words.hand ? 'Voltar e conferir' : 'Cancelar espera'
  return (
    <footer>
      <div className="balance" key={type}>
        {!pix && (
          <Button disabled={blocked} onClick={leaveCharge}>
            {at === 'releasing' ? 'Conferindo…' : leave}
          </Button>
        )}
        {pix && !approved && (
          <>
            {type === 'pix-manual' && parkable && (
              <Button small="O PIX fica salvo no canto" disabled={blocked} onClick={parkCurrentPix}>
                Minimizar e abrir nova venda
              </Button>
            )}
            <Button small="Sem PIN • mantém a venda" disabled={blocked} onClick={changeCurrentPixMethod}>
              {at === 'releasing' ? 'Alterando…' : 'Mudar forma de pagamento'}
            </Button>
            {type === 'pix' && (
              <Button small="Confira o crédito • exige PIN" disabled={blocked} onClick={() => openWindow('manual-pix')}>
                Já recebi PIX
              </Button>
            )}
            {type === 'pix-unavailable' && (
              <Button disabled={blocked} onClick={retryPix}>
                Tentar novamente com o mesmo PIX
              </Button>
            )}
            {type !== 'pix-manual' && (
              <Button
                look="ghost"
                className="loss"
                disabled={blocked}
                onClick={() => (type === 'pix' ? openWindow('cancel-pix') : leaveCharge())}
              >
                Cancelar PIX
              </Button>
            )}
          </>
        )}
      </div>
      <Corner charge={charge} words={words} busy={busy} blocked={blocked} parkable={parkable} />
    </footer>
  )
}

type CornerProps = Props & { busy: boolean; blocked: boolean; parkable: boolean }

/**
 * Picks the one main step for the corner. The order of the checks matters, since the first that
 * fits is shown; where none fits, the amount stands there without a button.
 */
function Corner({ charge, words, busy, blocked, parkable }: CornerProps) {
  const { type, approved } = charge
  const amount = chargeAmount(charge)
  // The label is the key, so another step gets a new button instead of taking over the state of
  // the one before.
  const next = (label: string, hint: string, disabled: boolean, onConfirm: () => unknown) => (
    <ConfirmButton key={label} {...{ label, amount, disabled, busy, onConfirm }} hint={hint || undefined} />
  )
  // Once approved there is nothing left to confirm, so this is skipped and the corner says that
  // the sale is being concluded.
  if (!approved) {
    if (words.hand) return next(words.hand.confirm, '', busy, confirmManualCharge)
    // Stands before the check for parking, because a manual PIX can be parkable too. Its corner is
    // for confirming the receipt, and parking is offered at the left.
    if (type === 'pix-manual') return next('Já recebi o PIX', '', blocked, confirmManualPixReceived)
    if (type === 'pix-unavailable')
      return next('Receber manualmente', '· já conferi no banco', blocked, confirmManualPixReceived)
    // Reached by a provider's PIX that is still awaited: the operator need not confirm anything,
    // so the next step is to serve the next customer.
    if (parkable) return next('Minimizar e abrir nova venda', '', blocked, parkCurrentPix)
  }
  return (
    <p className="pay" aria-busy={approved || undefined}>
      <span>{approved ? 'Concluindo…' : 'Aguardando'}</span>
      <Total of={amount} />
    </p>
  )
}

/** Who answers for what the provider has not said. */
function Dialogs({ charge }: { charge: PendingCharge }) {
  const window = useWindows(state => state.window)
  // An open dialog disappears as soon as the charge is approved, so that nobody authorizes or
  // cancels what has already been paid.
  if (charge.type !== 'pix' || charge.approved) return null
  // The amount is held in cents: 5000 becomes 50 before it is formatted.
  const amount = currency(Number(charge.pix?.amountCents) / 100)
  // The provider noted on the charge is preferred to the one in its PIX data.
  const provider = pixProviderName(charge.provider || charge.pix?.provider)
  // The names are those that the buttons in Actions open. closeChargeWindow closes the same two
  // when the charge is dropped, so a new dialog has to be added there too.
  if (window === 'manual-pix')
    return (
      <PinAuthorizationDialog
        danger
        title="Confirmar PIX Checkout manualmente"
        description={`Use somente depois de conferir o crédito de ${amount} na conta ${provider}. A operação será registrada na auditoria.`}
        reasonLabel="Motivo da confirmação manual (opcional)"
        confirmLabel="Autorizar e marcar como pago"
        onConfirm={confirmPixWithAuthorization}
        onClose={closeWindow}
      />
    )
  if (window === 'cancel-pix')
    return (
      <PinAuthorizationDialog
        danger
        title="Cancelar esta cobrança PIX"
        description={`O pagamento de ${amount} será consultado primeiro. Se já estiver pago, a venda será concluída; caso contrário, o cancelamento remoto será solicitado. A venda permanece no caixa.`}
        reasonLabel="Motivo do cancelamento"
        confirmLabel="Autorizar cancelamento"
        onConfirm={cancelCurrentPix}
        onClose={closeWindow}
      />
    )
  return null
}
