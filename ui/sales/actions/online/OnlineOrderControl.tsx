import './order.css'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { textOf } from '../../../../common/fields'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { Button } from '../../../shell/kit/buttons/Button'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { Field } from '../../../shell/kit/fields/Field'
import { notify } from '../../../shell/kit/notices/notify'
import { useShell } from '../../../shell/layout/shell'
import { lower } from '../../../shell/words/sale/sale-record'
import { runOrderAction, setOrderStatus, useIsSyncing } from './change'
import { type OrderAction, orderChoices, orderNumberOf, stepsOf, wayTo } from './order'

/** The customer reads why. */
export const reasons = {
  reject: { title: 'Motivo para não aceitar', label: 'Explique o motivo para o cliente' },
  cancel: { title: 'Motivo do cancelamento', label: 'Informe o motivo do cancelamento' },
}
type Explained = keyof typeof reasons

/** Moves an online order on: to any status, or by its next step. */
export function OnlineOrderControl({ details, refresh }: { details: SaleDetailAnswer; refresh(): Promise<void> }) {
  const { operator } = useShell('operator')
  const navigate = useNavigate()
  const [explains, explain] = useState<Explained>()
  const syncing = useIsSyncing(details.sale.id)
  const number = orderNumberOf(details)
  const asked = { details, refresh }
  const name = textOf(operator.name)

  function go(step: OrderAction | 'charge') {
    if (!number) return
    if (step === 'charge') navigate(`/venda-rapida?order=${number}&action=pay`)
    else if (step === 'reject' || step === 'cancel') explain(step)
    else runOrderAction(asked, step, name)
  }
  function choose(status: string) {
    const way = wayTo(status)
    if (way) go(way)
    else if (number) setOrderStatus(asked, status, name)
  }
  const status = lower(details.sale.status) || 'created'
  const steps = stepsOf(details)
  return (
    <>
      <small className="quiet start" role="status">
        {syncing ? 'Salvo localmente • sincronizando…' : 'Tempo real ativo'}
      </small>
      <select
        className="input order-status"
        aria-label="Mudar status"
        title="Mudar status"
        value={status}
        onChange={event => choose(event.target.value)}
      >
        {orderChoices(status).map(([choice, label]) => (
          <option key={choice} value={choice}>
            {label}
          </option>
        ))}
      </select>
      {steps.map(([step, label], at) => (
        <Button
          key={step}
          look={at === steps.length - 1 && step !== 'cancel' ? 'primary' : 'plain'}
          danger={step === 'cancel'}
          onClick={() => go(step)}
        >
          {label}
        </Button>
      ))}
      {explains && (
        <ReasonDialog
          {...reasons[explains]}
          onClose={() => explain(undefined)}
          onReason={reason => {
            explain(undefined)
            runOrderAction(asked, explains, name, reason)
          }}
        />
      )}
    </>
  )
}

export function ReasonDialog({
  title,
  label,
  onClose,
  onReason,
}: {
  title: string
  label: string
  onClose(): void
  onReason(reason: string): void
}) {
  return (
    <Dialog
      title={title}
      topLayer
      onClose={onClose}
      onSubmit={values => {
        const reason = textOf(values.get('reason'))
        if (reason) onReason(reason)
        else notify('Informe o motivo para continuar.', 'error')
      }}
      actions={<DialogActions onCancel={onClose}>Confirmar</DialogActions>}
    >
      <Field label={label} full>
        <textarea
          className="input"
          name="reason"
          rows={4}
          maxLength={1000}
          autoFocus
          placeholder="Digite o motivo que será registrado no pedido."
        />
      </Field>
    </Dialog>
  )
}
