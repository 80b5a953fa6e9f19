/*
 * Lets a sale be paid from a printed credit code, or from a balance or return of the chosen
 * customer under an administrator's PIN. useCreditSources supplies the customer's sources, and
 * choosing one also proposes an amount that fits both the source and what is still to be paid. On
 * submit the active mode alone decides what goes to applyCredit; what was typed in the other mode
 * stays in the state but is not sent. Refusals come back through useApply and are shown at the
 * foot of the dialog.
 */
import { useEffect, useRef, useState } from 'react'
import { textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import type { CreditSource } from '../../../main/returns/money/types'
import { isWorking } from '../../pos/payments/paying'
import { usePos } from '../../pos/state'
import { useFigures } from '../../pos/use-figures'
import { closeWindow } from '../../pos/windows'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput, type TypedAmount } from '../../shell/kit/fields/MoneyInput'
import { PinInput495 } from '../../shell/kit/fields/PinInput495'
import { Figure } from '../../shell/kit/figures/Figure'
import { Notice } from '../../shell/kit/notices/Notice'
import { submitOnEnter, useApply } from '../sale/dialogs/use-apply'
import { applyCredit } from './apply'
import { leftToCover, reservedElsewhere, usableOf, usableTotal } from './rows'
import { useCreditSources } from './use-credit-sources'

type Mode = 'code' | 'pin'

/** Pays a part of the sale, or all of it, with a printed code or with what the customer has in favour. */
export function CustomerCreditDialog() {
  const { customer, customerId, row, sources, error } = useCreditSources()
  const rows = usePos(state => state.paymentRows)
  const working = usePos(isWorking)
  const { checkoutTotal } = useFigures()
  // What the payment rows leave open of the total; it limits the amount that choose proposes.
  const left = leftToCover(rows, checkoutTotal)
  const [mode, setMode] = useState<Mode>('code')
  const [code, setCode] = useState('')
  const [pin, setPin] = useState('')
  // Zero stands for no choice and shows the empty option of the list.
  const [sourceId, setSourceId] = useState(0)
  const [amount, setAmount] = useState<TypedAmount>(null)
  // Looked up on each render, so a source that drops out of a reloaded list becomes undefined, and
  // submitting then asks for a choice.
  const source = sources.find(({ id }) => id === sourceId)
  // Only a balance can be used in part, so only then is the amount field shown.
  const ofBalance = mode === 'pin' && source?.type === 'balance'
  const elsewhere = reservedElsewhere(sources, row)

  // Called without a source when the empty option is picked: its value turns into 0, which matches
  // no source, and both the choice and the amount are cleared.
  function choose(source: CreditSource | undefined) {
    setSourceId(source?.id ?? 0)
    // The smaller of the two limits. With 80 usable and 50 left to pay it proposes 50; with 30
    // usable it proposes 30.
    setAmount(source ? Math.min(usableOf(source, row), left) : null)
  }

  // Money that lies there for the customer comes first, unless somebody has begun to type a code.
  const offer = useRef(choose)
  // Renewed on each render, so that the effect below, which runs only when balanceId changes,
  // calls a choose that knows the current row and the amount left.
  offer.current = choose
  // A balance that cannot be used at this till is not offered by itself, though it is still listed
  // as a disabled option.
  const balance = sources.find(source => source.type === 'balance' && source.canUse)
  const balanceId = balance?.id
  // biome-ignore lint/correctness/useExhaustiveDependencies: once it is known that there is one.
  useEffect(() => {
    // The code is looked at only at the moment the balance becomes known. Emptying the field later
    // does not bring the offer back.
    if (!balance || code) return
    setMode('pin')
    offer.current(balance)
  }, [balanceId])

  const {
    busy,
    error: refusal,
    run,
  } = useApply(async () => {
    // A code is enough alone: neither PIN nor source goes with it.
    if (mode === 'code') return applyCredit({ code })
    // Thrown inside the function given to useApply, so that it reaches the operator the same way
    // as a refusal by applyCredit.
    if (!pin || !source) throw new Error('Selecione a origem do saldo e informe o PIN do administrador.')
    // The amount goes along only for a balance, because a return is used whole. An emptied amount
    // field is sent as 0.
    return applyCredit({
      adminPin: pin,
      voucherId: source.id,
      ...(source.type === 'balance' && { amount: amount ?? 0 }),
    })
  })
  // Shared by the code field and the PIN field, of which only one is on the screen at a time.
  const typed = useRef<HTMLInputElement>(null)
  useEffect(() => {
    // Selects what was refused, so that the next typing or scan replaces it instead of being added
    // to it.
    if (refusal) typed.current?.select()
  }, [refusal])

  // While isWorking holds, the button is disabled and onSubmit checks it again, since a submit
  // need not come from the button. Without a customer the PIN mode cannot be chosen, as there
  // would be no sources to pick from.
  return (
    <Dialog
      title="Usar saldo ou crédito do cliente"
      wide
      topLayer
      busy={busy}
      initialFocus={mode === 'code' ? '[name="credit-code"]' : '[name="credit-pin"]'}
      onKeyDown={submitOnEnter}
      onClose={closeWindow}
      onSubmit={() => !working && run(undefined, 'Não foi possível aplicar o crédito.')}
      actions={
        <DialogActions busy={busy && 'Conferindo…'} disabled={working} onCancel={closeWindow}>
          Aplicar crédito
        </DialogActions>
      }
    >
      <div className="figures three">
        <Figure name="CLIENTE">{customerId ? textOf(customer.name) : 'Crédito por comprovante'}</Figure>
        <Figure name="DISPONÍVEL">{currency(usableTotal(sources, row))}</Figure>
        <Figure name="TOTAL DA VENDA">{currency(checkoutTotal)}</Figure>
      </div>
      {elsewhere > 0 && (
        <Notice type="warning">
          {currency(elsewhere)} reservado em outra venda. Retire o crédito nessa venda ou aguarde a reserva expirar. O
          saldo ainda não foi descontado.
        </Notice>
      )}
      <Segmented
        label="Autorizar com"
        value={mode}
        onChange={setMode}
        choices={[
          { value: 'code', label: 'Código do comprovante', disabled: busy },
          { value: 'pin', label: 'PIN do administrador (cliente selecionado)', disabled: busy || !customerId },
        ]}
      />
      {mode === 'code' ? (
        <Field label="Código do crédito" hint="O código de devolução é utilizado inteiro, conforme o comprovante.">
          <input
            ref={typed}
            className="input"
            name="credit-code"
            aria-required
            data-codes
            autoComplete="off"
            spellCheck={false}
            placeholder="CR-XXXX-XXXX-XXXX-XXXX"
            value={code}
            onChange={event => setCode(event.target.value)}
          />
        </Field>
      ) : (
        <>
          <Field label="Origem do crédito" hint={source && `Saldo da origem: ${currency(source.balance)}`}>
            <select
              className="input"
              value={sourceId || ''}
              onChange={event => choose(sources.find(({ id }) => id === Number(event.target.value)))}
            >
              <option value="">Selecione saldo ou devolução</option>
              {sources.map(source => (
                <option key={source.id} value={source.id} disabled={!canUse(source)}>
                  {sourceText(source, usableOf(source, row))}
                </option>
              ))}
            </select>
          </Field>
          {ofBalance && (
            <Field label="Valor do saldo a usar">
              <MoneyInput ariaLabel="Valor do saldo a usar" value={amount} onValueChange={setAmount} />
            </Field>
          )}
          <Field label="PIN do administrador">
            <PinInput495
              ref={typed}
              name="credit-pin"
              autoComplete="off"
              value={pin}
              onChange={event => setPin(event.target.value)}
            />
          </Field>
          <small className="quiet">
            O saldo é descontado somente ao concluir a venda. Fiado e limite de crédito não são saldo a favor.
          </small>
        </>
      )}
      <small className="quiet">
        {ofBalance
          ? 'Use todo ou parte do saldo disponível. O restante permanece no cadastro para a próxima compra. Sem troco em dinheiro; o Host controla o saldo para evitar uso duplicado.'
          : 'Crédito de devolução: uso integral em uma compra de valor igual ou maior, no caixa de origem.'}
      </small>
      <Notice type="error">{refusal || error}</Notice>
    </Dialog>
  )
}

/**
 * Returns can always be picked here; canUse restricts balances alone.
 */
const canUse = (source: CreditSource) => source.type !== 'balance' || source.canUse

function sourceText(source: CreditSource, usable: number): string {
  // The added hint explains why this option is disabled: the balance has to be used at the Host.
  if (source.type === 'balance')
    return `Saldo do cliente · disponível ${currency(usable)}${source.canUse ? '' : ' (utilize no Host)'}`
  // The register is named because a return can only be used at the one it came from, as the text
  // in the dialog says.
  return `${source.returnNumber} · venda ${source.saleNumber} · disponível ${currency(usable)} · caixa ${source.register}`
}
