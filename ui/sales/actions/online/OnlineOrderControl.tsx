/*
 * Shows the status of an online order as a select and its possible steps as buttons. A button, or
 * a status that has an action, ends in `go`, which leads to the till, asks for a reason first or
 * runs the action; any other status is sent by its bare name. The changes run through change.ts,
 * whose shared store also tells this control whether the order is still syncing.
 */
import './order.css'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { isSet, textOf } from '../../../../common/fields'
import { moneyBackText } from '../../../../common/selling/money-back'
import {
  chargeObstacle,
  isOfMarketplace,
  nextOrderStep,
  orderStepName,
  orderSteps,
  paidOutside,
} from '../../../../common/selling/order-steps'
import { lower } from '../../../../common/selling/sale-record'
import type { SaleDetailAnswer } from '../../../../main/sales-history/detail'
import { Button } from '../../../shell/kit/buttons/Button'
import { notify } from '../../../shell/kit/notices/notify'
import { isAdministrator } from '../../../shell/layout/access'
import { useShell } from '../../../shell/layout/shell'
import { runOrderAction, setOrderStatus, useIsSyncing } from './change'
import { type OrderAction, orderChoices, orderNumberOf, orderOf, wayTo } from './order'
import { ReasonDialog, reasons } from './ReasonDialog'

type Explained = keyof typeof reasons

/**
 * As a type guard it lets the step be kept in `explains` and index `reasons`, and leaves a plain
 * action for the last branch of `go`.
 */
const isExplained = (step: string | undefined): step is Explained => step === 'reject' || step === 'cancel'

/** Moves an online order on: to any status, or by its next step. */
export function OnlineOrderControl({ details, refresh }: { details: SaleDetailAnswer; refresh(): Promise<void> }) {
  const { operator } = useShell('operator')
  const navigate = useNavigate()
  const [explains, explain] = useState<Explained>()
  const syncing = useIsSyncing(details.sale.id)
  const number = orderNumberOf(details)
  const order = orderOf(details)
  const asked = { details, refresh }
  const name = textOf(operator.name)
  /** Whoever may not call it off at its marketplace may not do it here. */
  const isClosed = (step: string | undefined) =>
    isExplained(step) && isOfMarketplace(order) && !isAdministrator(operator)

  function go(step: OrderAction | 'charge') {
    // The number is 0 when neither the sale nor the order yields one, and then there is nothing to
    // address a change to.
    if (!number) return
    // This is false for any step but charging, so only charging can be stopped here.
    const obstacle = step === 'charge' && chargeObstacle(order)
    if (obstacle) notify(obstacle, 'error')
    else if (step === 'charge') navigate(`/venda-rapida?order=${number}&action=pay`)
    else if (isExplained(step)) explain(step)
    else runOrderAction(asked, step, name)
  }
  function choose(status: string) {
    // For example 'paid' leads to 'charge' and 'confirmed' to 'approve', while 'created' and
    // 'cancellation_requested' have no action and go out through setOrderStatus.
    const way = wayTo(status)
    if (way) go(way)
    else if (number) setOrderStatus(asked, status, name)
  }
  // The select is bound to this value. If a choice ends in an obstacle, or its reason dialog is
  // closed again, the status shown stays what it was. A sale without a status counts as 'created'.
  const status = lower(details.sale.status) || 'created'
  // This only decides which button stands out; which buttons there are comes from orderSteps.
  const next = nextOrderStep(order)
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
        {orderChoices(status, isSet(order.payment_held)).map(([choice, label]) => (
          <option key={choice} value={choice} disabled={choice !== status && isClosed(wayTo(choice))}>
            {isClosed(wayTo(choice)) ? `${label} • só administrador` : label}
          </option>
        ))}
      </select>
      {orderSteps(order).map(step => (
        <Button
          key={step}
          look={step === next ? 'primary' : 'plain'}
          danger={step === 'cancel'}
          disabled={isClosed(step)}
          small={isClosed(step) ? 'Somente o administrador' : undefined}
          onClick={() => go(step)}
        >
          {orderStepName(order, step)}
        </Button>
      ))}
      {explains && (
        <ReasonDialog
          {...reasons[explains]}
          moneyBack={moneyBackText(paidOutside(order))}
          onClose={() => explain(undefined)}
          onReason={reason => {
            // Closing first is fine for the next line: `explains` keeps its value within this
            // render, so the action still gets the step that was explained.
            explain(undefined)
            runOrderAction(asked, explains, name, reason)
          }}
        />
      )}
    </>
  )
}
