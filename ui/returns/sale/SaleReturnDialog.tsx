import '../returns.css'
import { useEffect, useRef, useState } from 'react'
import { textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import { CashForm496 } from '../../cash/form/CashForm496'
import { Button } from '../../shell/kit/buttons/Button'
import type { NextStepProps } from '../../shell/kit/buttons/NextStep'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { OperatorPin } from '../steps/OperatorPin'
import { stepKeys } from '../steps/presses'
import { ChosenItems } from './ChosenItems'
import { QuotedReceipt, RefundEntry } from './ConfirmedValues'
import { SalePicker } from './SalePicker'
import { SettlementEntry } from './SettlementEntry'
import { ReturnedLines, StoredReceipt } from './StoredReceipt'
import { missingOf, type SaleReturn, unconfirmedOf, useSaleReturn } from './use-sale-return'

export type SaleReturnProps = {
  /** Chosen already; else one looks for it. */
  saleId?: number
  onClose(): void
  /** Something came back. */
  onDone(): void
}

type Step = 'sale' | 'items' | 'values' | 'done'

const titles: Record<Step, string> = {
  sale: 'Escolha a venda',
  items: 'Confira os itens para devolver',
  values: 'Confira os valores',
  done: 'Devolução concluída',
}

/** Takes back what was sold: its receipt at the left, how the customer is settled with beside it, the next step below. */
export function SaleReturnDialog({ saleId = 0, onClose, onDone }: SaleReturnProps) {
  const state = useSaleReturn(saleId)
  const { sale, quote, receipt, busy, error } = state
  // What came back is stored by then: nobody waits for its receipt to be printed.
  const working = !!busy && !receipt
  const asksForPin = state.asks === 'pin'
  const step: Step = receipt ? 'done' : quote ? 'values' : sale ? 'items' : 'sale'
  /** With which the list of sales was asked for. */
  const [listPin, setListPin] = useState('')
  const next = step === 'sale' ? openingStep(state, listPin) : nextStep(step, state)
  const field = fieldOf(step, state)
  // Nobody chooses among others while the sale that one came with is opened, or waits for the PIN that opens it.
  const opening = saleId > 0 && state.wantedId === saleId && (!error || asksForPin)
  const seen = useRef<Step>(undefined)
  // Another step has its own first field. Within one, what rested while something was asked has dropped the focus.
  // biome-ignore lint/correctness/useExhaustiveDependencies: only another step, or the end of a request, moves the focus.
  useEffect(() => {
    if (working) return
    const dialog = document.querySelector('.sale-return')
    const dropped = [document.body, dialog].includes(document.activeElement as HTMLElement)
    if (dropped || seen.current !== step) dialog?.querySelector<HTMLElement>(field)?.focus()
    seen.current = step
  }, [step, working])
  return (
    <CashForm496
      title={sale?.sale.technicalOrderNumber ? 'Devolução da ordem de serviço' : 'Devolução da venda'}
      extraWide
      className="sale-return"
      busy={working}
      onClose={receipt ? onDone : onClose}
      onKeyDownCapture={keysOf}
      onSubmit={() => {
        if (next.disabled) return
        if (step === 'sale') setListPin(state.form.pin)
        if (step === 'sale' && state.wantedId) state.load(state.wantedId)
        if (step === 'items') state.ask()
        if (step === 'values') state.confirm()
        if (step === 'done') onDone()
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
          {step === 'items' && <SettlementEntry state={state} />}
          {step === 'values' && <RefundEntry state={state} />}
          {receipt && <ReturnedLines receipt={receipt} />}
          {(!receipt || asksForPin) && (
            <OperatorPin
              key={step}
              title="PIN de autorização, se solicitado"
              label="PIN autorizado para devolver"
              asked={asksForPin}
              refusal={error}
              value={state.form.pin}
              onChange={event => state.change({ pin: event.target.value })}
            />
          )}
          <Notice type="error">{error}</Notice>
        </>
      }
    >
      <Head
        above="DEVOLUÇÃO E CRÉDITO"
        title={titles[step]}
        below={
          step === 'done'
            ? 'O comprovante e a origem do crédito ficam registrados.'
            : 'Devolva tudo ou parte da compra e escolha como acertar com o cliente.'
        }
      >
        {step === 'values' && (
          <Button disabled={!!busy} onClick={state.edit}>
            Editar
          </Button>
        )}
      </Head>
      {sale && !receipt && <SaleLine state={state} />}
      {step === 'sale' && !opening && (
        <SalePicker pin={listPin} onAgain={() => setListPin(state.form.pin)} busy={!!busy} onChoose={state.load} />
      )}
      {step === 'items' && <ChosenItems state={state} />}
      {step === 'values' && <QuotedReceipt quote={quote!} />}
      {receipt && <StoredReceipt receipt={receipt} />}
    </CashForm496>
  )
}

/** Where the next key belongs. */
function fieldOf(step: Step, { customer, quote }: SaleReturn): string {
  if (step === 'sale') return '.sale-picker input'
  if (step === 'items') return customer ? 'textarea' : '.aside [role="combobox"]'
  return quote?.disposition === 'credit' || step === 'done' ? '.next' : '[name="admin-pin"]'
}

/** Whoever had to fetch somebody's PIN goes on with what was refused. */
function openingStep({ wantedId, busy, form }: SaleReturn, listPin: string): NextStepProps {
  if (wantedId) return { children: 'Abrir venda', busy: !!busy }
  if (form.pin !== listPin) return { children: 'Buscar vendas' }
  return { children: 'Conferir devolução', busy: !!busy, disabled: true, hint: 'Escolha uma venda' }
}

function nextStep(step: Step, state: SaleReturn): NextStepProps {
  const { busy, quote } = state
  if (step === 'done') return { children: 'Concluir' }
  if (step === 'values') {
    const missing = unconfirmedOf(state)
    return {
      children: 'Confirmar devolução',
      busy: busy === 'save' && 'Registrando…',
      disabled: !!busy || !!missing,
      hint: missing,
      total: quote!.availableSettlementCents / 100,
    }
  }
  const missing = missingOf(state)
  return { children: 'Conferir devolução', busy: !!busy, disabled: !!missing, hint: missing }
}

/** Enter in the receipt only takes a quantity over. */
const keysOf = stepKeys(field => !!field.closest('.work') && field.type !== 'date')

function SaleLine({ state: { sale, busy, leaveSale } }: { state: SaleReturn }) {
  const { number, customerName, total, technicalOrderNumber: order } = sale!.sale
  return (
    <div className="returned-sale">
      <p className="two">
        <b>
          {order && `OS ${order} · `}Venda {number}
        </b>
        <small className="quiet">
          {textOf(customerName) || 'Consumidor final'} · {currency(total)}
        </small>
      </p>
      <Button look="ghost" disabled={!!busy} onClick={leaveSale}>
        Trocar venda
      </Button>
    </div>
  )
}
