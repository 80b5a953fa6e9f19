/*
 * Lets a user replace the way a sale was paid. The outer dialog loads the active methods, keeps
 * those the sale may take, and either closes with a notice or mounts the form. The form derives
 * the amount from the chosen method and, on submit, takes one of two routes: a sale made on this
 * computer is authorized and then changed here, while a remote one goes through the Host to its
 * register. Both routes end in onDone, and a separate preview warns about cash to hand over or
 * receive for local sales.
 */
import { LockKeyhole } from 'lucide-react'
import { useEffect, useState } from 'react'
import { textOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { giveBackText } from '../../../../common/selling/money-back'
import { isRemoteSale, saleUuidOf } from '../../../../common/selling/sale-record'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { CashForm496 } from '../../../cash/form/CashForm496'
import { digitsIn, isPin, PinField } from '../../../cash/form/PinField'
import { rendererApi } from '../../../shell/client'
import { SecureNote } from '../../../shell/kit/dialogs/SecureNote'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { Line } from '../../../shell/kit/figures/Line'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { useRequest } from '../../../shell/request'
import { useRun } from '../../../shell/use-run'
import { saleNumberOf } from '../../list/row'
import { amountOf, confirmedObstacle, currentPayment, likelyMethod, type Method, offeredMethods } from './change'
import { paymentLabel504 } from './payment-label'

/**
 * The second argument of onDone carries the text about money to give back; a remote correction
 * leaves it out.
 */
export type ChangePaymentProps = {
  details: SaleDetailAnswer
  onClose(): void
  /** The payment is corrected, or the register that made the sale has been told to. */
  onDone(message?: string, toGiveBack?: string): void
}

/** Puts right how a sale was paid: one method takes the place of all, under the PIN of somebody who may allow that. */
export function ChangePaymentDialog(props: ChangePaymentProps) {
  const { details, onClose } = props
  const { data, error } = useRequest('payment-methods:list', { activeOnly: true })
  // Undefined while the list loads, which keeps waiting apart from a list that came back with
  // nothing to offer.
  const methods = data && offeredMethods(details, data)
  // The first reason found wins: a failed request, then payments confirmed by a provider, then no
  // method left to offer. During loading the last test is false, so the dialog waits instead of
  // closing.
  const obstacle =
    error || confirmedObstacle(details) || (methods?.length === 0 ? 'Cadastre uma forma de pagamento ativa.' : '')
  // Notifying and closing change state outside this component, so they wait for an effect and stay
  // out of rendering.
  useEffect(() => {
    if (!obstacle) return
    notify(obstacle, 'error')
    onClose()
  }, [obstacle, onClose])
  // The form is mounted with at least one method, and its starting choice relies on that.
  return methods?.length && !obstacle ? <ChangePaymentForm {...props} methods={methods} /> : null
}

function ChangePaymentForm({ details, methods, onClose, onDone }: ChangePaymentProps & { methods: Method[] }) {
  const { sale, access } = details
  const { busy, run, failure } = useRun()
  // The assertion holds because likelyMethod falls back to the first offered method when the
  // sale's own is the sole one. The initializer runs once, so later renders keep the user's
  // choice.
  const [method, choose] = useState(() => likelyMethod(details, methods)!)
  // Undefined until somebody types.
  const [received, setReceived] = useState<number | null>()
  // The access part sits beside the sale in the details, but isRemoteSale and saleUuidOf take a
  // single record, so the two are merged here and again on submit.
  const elsewhere = isRemoteSale({ ...sale, access })
  const number = saleNumberOf(sale)
  const current = currentPayment(details)
  // Worked out anew on each render, so it follows the chosen method. On a debt of 100 with 20 paid
  // down in cash, cash would stand for 100, but another credit method for the 80 still owed.
  const amount = amountOf(method, details)

  async function submit(values: FormData) {
    const pin = digitsIn(values, 'pin')
    // A malformed PIN is turned away before any request is made.
    if (!isPin(pin)) return notify('Informe o PIN de autorização com 4 a 8 números.', 'error')
    const reason = textOf(values.get('reason'))
    await run('change', async () => {
      // The remote route returns before the local calls. It sends neither a received amount nor a
      // typed reason, because those fields are not shown for such a sale.
      if (elsewhere) {
        await correctElsewhere(saleUuidOf({ ...sale, access }), method.id, pin)
        return onDone(`Correção enviada ao caixa de origem: ${method.name}.`)
      }
      const message = `Alterar pagamento da venda ${number} para ${method.name}`
      // Must come before the change: if the authorization is rejected, the await throws and the
      // payment stays untouched. The PIN is sent again with the change itself.
      await rendererApi.invoke('operator:authorize', { permission: 'change_sale_payment', message, pin, strict: true })
      // Until something is typed the full amount is sent. Only null and undefined are replaced, so
      // a typed 0 goes out as 0.
      const change = { saleId: sale.id, methodId: method.id, receivedAmount: received ?? amount, pin, reason }
      const changed = await rendererApi.invoke('sales:change-payment-method', change)
      // What giveBackText makes of the answer travels apart from the success message, so the
      // caller can show it in its own way.
      onDone(`Pagamento alterado para ${method.name}.`, giveBackText(changed))
    })
  }

  return (
    <CashForm496
      title={`Alterar pagamento • ${number}`}
      busy={!!busy}
      onClose={onClose}
      onSubmit={submit}
      submit={{ busy: !!busy, children: 'Autorizar e salvar', shortcut: 'Enter' }}
      entry={
        <>
          <Field label="Novo método de pagamento">
            <select
              // biome-ignore lint/a11y/noAutofocus: another way of paying is what one has come for.
              autoFocus
              className="input"
              value={method.id}
              onChange={event => choose(methods.find(({ id }) => id === Number(event.target.value))!)}
            >
              {methods.map(({ id, name, code }) => (
                <option key={id} value={id}>
                  {paymentLabel504(name || code)}
                </option>
              ))}
            </select>
          </Field>
          {!elsewhere && (
            <Field
              label="Valor recebido"
              hint={method.kind === 'cash' ? `O que passar de ${currency(amount)} é troco.` : undefined}
            >
              <MoneyInput
                ariaLabel="Valor recebido"
                disabled={method.kind !== 'cash'}
                value={method.kind === 'cash' && received !== undefined ? received : amount}
                onValueChange={setReceived}
              />
            </Field>
          )}
          <PinField name="pin" label="PIN de autorização" placeholder="PIN do responsável" refusal={failure.message} />
          {!elsewhere && (
            <Field label="Motivo da alteração">
              <input
                className="input"
                name="reason"
                autoComplete="off"
                maxLength={1000}
                defaultValue="Correção da forma de pagamento"
                placeholder="Ex.: cliente pagou na maquininha em vez de PIX"
              />
            </Field>
          )}
        </>
      }
    >
      <SecureNote icon={LockKeyhole} title="Alteração protegida por PIN">
        {elsewhere
          ? 'O Host enviará o novo método ao caixa de origem após validar o PIN do proprietário ou administrador.'
          : 'Escolha o novo método e informe o PIN do proprietário, gerente ou funcionário com permissão para alterar pagamento.'}
      </SecureNote>
      <dl className="bill">
        <Line name="VENDA" hint={access.origin.deviceName || 'Este computador'}>
          {number}
        </Line>
        <Line name="VALOR TOTAL" hint={`${Math.max(1, current.parts.length)} forma(s)`} strong>
          {currency(sale.total)}
        </Line>
        <Line name="Método atual">{current.method || '—'}</Line>
        {current.parts.length > 0 && <Line name="DISTRIBUIÇÃO ATUAL">{current.parts.join(' • ')}</Line>}
      </dl>
      <p className="quiet">
        <b>Como a correção funciona</b>
        <br />
        {amount < sale.total
          ? `O novo método ficará com ${currency(amount)}. O que já foi pago e confirmado continua como está.`
          : 'O novo método substituirá a distribuição anterior e ficará com o valor total da venda.'}{' '}
        A alteração exige PIN e será registrada na auditoria.
      </p>
      {!elsewhere && <CountsNoMore key={method.id} saleId={sale.id} methodId={method.id} />}
    </CashForm496>
  )
}

/** Cash that an earlier correction had said to hand over or receive, for whoever has done so. */
function CountsNoMore(change: { saleId: number | string; methodId: number }) {
  // The form keys this component by method id, so another choice mounts it afresh and one method's
  // preview is not shown for the next.
  const { data } = useRequest('sales:change-payment-preview', change)
  return <Notice type="warning">{data && giveBackText(data)}</Notice>
}

async function correctElsewhere(saleUuid: string, methodId: number, pin: string): Promise<void> {
  // Without a uuid the Host could not tell which sale is meant, so this stops before sending and
  // the caller never reports success.
  if (!saleUuid) throw new Error('O Host não conseguiu identificar a venda remota para enviar a correção.')
  // The reason is blank because the form has no reason field for remote sales.
  await rendererApi.invoke('host:sale-action', { action: 'change_payment', saleUuid, methodId, pin, reason: '' })
  // The register needs a moment to take it up.
  await new Promise(next => setTimeout(next, 650))
}
