/*
 * Leads an exchange from finding the sale through picking pieces and checking the sums to the
 * stored receipt, all in one window. useExchange holds the data, and the step is not stored but
 * derived from what is there: sale, quote or receipt. nextStep turns the step into the single
 * submit button, and the submit handler runs the action that belongs to it: find, review, save or
 * close. The parts inside get the same state object, so what one changes the others see on the
 * next render.
 */
import '../returns.css'
import './exchange.css'
import { useEffect } from 'react'
import { CashForm496 } from '../../cash/form/CashForm496'
import { Button } from '../../shell/kit/buttons/Button'
import type { NextStepProps } from '../../shell/kit/buttons/NextStep'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { formatDayAndTime } from '../../shell/words/dates'
import { OperatorPin } from '../steps/OperatorPin'
import { stepKeys } from '../steps/presses'
import { CheckedExchange, DifferenceEntry, settledAs } from './CheckedExchange'
import { PickedPieces } from './PickedPieces'
import { PieceShelf } from './PieceShelf'
import { SaleFinder } from './SaleFinder'
import { SoldPieces } from './SoldPieces'
import { type Exchange, missingOf, unconfirmedOf, useExchange } from './use-exchange'

export type ExchangeDialogProps = {
  /** Chosen already; else one looks for it. */
  saleId?: number | undefined
  onClose(): void
  /** Pieces were exchanged. */
  onDone?(): void
}

type Step = 'sale' | 'pieces' | 'check' | 'done'

const titles: Record<Step, string> = {
  sale: 'Encontre o cupom da cliente',
  pieces: 'Escolha o que entra e o que sai',
  check: 'Confira o acerto',
  done: 'Troca concluída',
}
const steps = ['1. Cupom', '2. Peças', '3. Conferência']
/**
 * There are three headings for four steps: 'done' shares place 2 with 'check', so the last heading
 * stays marked once the receipt is there.
 */
const at: Record<Step, number> = { sale: 0, pieces: 1, check: 2, done: 2 }

/** One piece of clothing for another: the receipt at the left, what leaves beside it, the next step in the corner. */
export function ExchangeDialog({ saleId = 0, onClose, onDone = onClose }: ExchangeDialogProps) {
  const state = useExchange(saleId)
  const { sale, quote, receipt, saved, busy, error, asks } = state
  // Tested from the latest stage back to the earliest, because the sale is still present while its
  // quote is checked. Asking for the sale first would keep the dialog at 'pieces'.
  const step: Step = receipt ? 'done' : quote ? 'check' : sale ? 'pieces' : 'sale'
  // After a save, closing in any way has to report that pieces were exchanged, so it goes to
  // onDone. An opener that gave no onDone gets onClose in both cases.
  const close = saved ? onDone : onClose
  const next = nextStep(step, state)
  // What had the focus has gone with the step before, or rested while something was asked.
  useEffect(() => {
    const dialog = document.querySelector('.exchange')
    const focused = document.activeElement
    // Moves the focus only when no control holds it, that is, when it fell back to the body or
    // rests on the dialog itself. Somebody typing a PIN is not interrupted. During a request
    // nothing happens; busy is a dependency, so the effect runs again when it ends.
    if (busy || (focused !== document.body && focused !== dialog)) return
    // Among the pieces the first input may be disabled, so the first enabled one is taken. In
    // 'check' and 'done' the focus goes to the next button.
    const field = step === 'sale' ? '.work input' : step === 'pieces' ? '.work input:enabled' : '.next'
    dialog?.querySelector<HTMLElement>(field)?.focus()
  }, [step, busy])
  return (
    <CashForm496
      title="Trocar peça • Moda"
      extraWide
      className="sale-return exchange"
      busy={!!busy}
      onClose={close}
      onKeyDownCapture={keysOf}
      onSubmit={() => {
        // The same condition that greys out the button also guards the submit, whichever way it
        // was set off. The step is fixed for this render, so only one of the branches below runs,
        // even if its action changes the state.
        if (next.disabled) return
        if (step === 'sale') state.find()
        if (step === 'pieces') state.review()
        if (step === 'check') state.save()
        if (step === 'done') close()
      }}
      submit={{ shortcut: 'Ctrl+Enter', ...next }}
      back={
        receipt && (
          <Button busy={busy === 'print'} onClick={state.print}>
            Imprimir comprovante
          </Button>
        )
      }
      entry={
        <>
          {step === 'pieces' && <PickedPieces state={state} />}
          {step === 'check' && <DifferenceEntry state={state} />}
          {receipt ? (
            <Stored receipt={receipt} />
          ) : (
            <OperatorPin
              title="Autorização do responsável, se necessária"
              label="PIN autorizado"
              placeholder="O PIN não aparece no comprovante"
              // Money that leaves takes one always.
              asked={!!asks || (quote?.settlement ?? 0) < 0}
              refusal={asks && error}
              value={state.pin}
              onChange={event => state.setPin(event.target.value)}
            />
          )}
          <Notice type="error">{error}</Notice>
        </>
      }
    >
      <Head
        above="ATENDIMENTO NO CAIXA"
        title={titles[step]}
        below={
          receipt
            ? 'O comprovante fica no histórico da venda.'
            : 'Venda original preservada, com identificação da peça, tamanho, cor e operador.'
        }
      >
        <ol className="exchange-steps" aria-label="Etapas da troca">
          {steps.map((name, place) => (
            <li key={name} aria-current={place === at[step] ? 'step' : undefined}>
              {name}
            </li>
          ))}
        </ol>
      </Head>
      {sale && !receipt && <SaleLine state={state} />}
      {step === 'sale' && <SaleFinder state={state} />}
      {step === 'pieces' && (
        <div className="exchange-pieces">
          <SoldPieces state={state} />
          <PieceShelf state={state} />
        </div>
      )}
      {step === 'check' && <CheckedExchange of={quote!} priceMode={quote!.priceMode} />}
      {receipt && <CheckedExchange of={receipt} />}
    </CashForm496>
  )
}

/**
 * Describes the submit button for a step: its text, whether it is busy or disabled, and the hint
 * beside it. The same result guards the submit handler, so a condition added here also holds for
 * the keyboard.
 */
function nextStep(step: Step, state: Exchange): NextStepProps {
  const { busy, mayFind, quote } = state
  if (step === 'done') return { children: 'Voltar ao caixa', disabled: !!busy }
  if (step === 'sale') return { children: 'Buscar venda', busy: !!busy && 'Buscando…', disabled: !mayFind }
  if (step === 'pieces') {
    // The text of what is still missing does two jobs: while it is not empty it disables the
    // button, and as the hint it tells the user why.
    const missing = missingOf(state)
    return { children: 'Conferir troca', busy: !!busy, disabled: !!missing, hint: missing }
  }
  // Once nothing is left to confirm, the hint names the direction of the money instead. With a
  // settlement of -15 it reads 'Devolver à cliente' and the total shows 15. Any running request
  // disables the button, but only 'save' changes its text.
  const missing = unconfirmedOf(state)
  return {
    children: 'Confirmar troca',
    busy: busy === 'save' && 'Registrando…',
    disabled: !!busy || !!missing,
    hint: missing || settledAs(quote!.settlement),
    total: Math.abs(quote!.settlement),
  }
}

/** Enter looks for a sale; among the pieces it sends nothing. */
const keysOf = stepKeys(({ form }) => !!form?.querySelector('.exchange-pieces'))

/**
 * Expects a loaded sale, and is rendered only while there is one and no receipt. The button for
 * editing appears with a quote; before that the pieces are still open for changes.
 */
function SaleLine({ state: { sale, quote, busy, leaveSale, edit } }: { state: Exchange }) {
  const { number, customer, date, total } = sale!.sale
  return (
    <div className="returned-sale">
      <p className="two">
        <b>
          Venda {number} • {customer}
        </b>
        <small className="quiet">
          {formatDayAndTime(date)} • total {moneyText(total)}
        </small>
      </p>
      <span>
        {quote && (
          <Button look="ghost" disabled={!!busy} onClick={edit}>
            Editar peças
          </Button>
        )}
        <Button look="ghost" disabled={!!busy} onClick={leaveSale}>
          Outro cupom
        </Button>
      </span>
    </div>
  )
}

const Stored = ({ receipt }: { receipt: NonNullable<Exchange['receipt']> }) => (
  <p className="two">
    <b>{receipt.number}</b>
    <small className="quiet">
      {receipt.operator} • {formatDayAndTime(receipt.createdAt)}
    </small>
  </p>
)
