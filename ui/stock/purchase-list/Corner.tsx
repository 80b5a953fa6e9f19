/*
 * Picks the one main button for the state of the list, in a fixed order: marked items first, then
 * the chosen one, then adding to an empty list, and otherwise printing. Both receiving steps go
 * through receives, which applies the lock, and all steps go through step, which applies busy.
 */
import type { Ref } from 'react'
import { NextStep, type NextStepProps } from '../../shell/kit/buttons/NextStep'
import { moneyText } from '../../shell/kit/fields/money-text'
import type { Errands } from './use-errands'
import type { PurchaseList } from './use-purchase-list'
import { costOf } from './view'

/** The next step with exactly what stands above it. */
export function Corner({
  ref,
  list: { data, chosen, marked },
  errands: { busy, print },
  locked,
  onReceive,
  onReceiveMarked,
  onAdd,
}: {
  ref: Ref<HTMLButtonElement>
  list: PurchaseList
  errands: Errands
  /** Why nothing can be changed here; empty where it can. */
  locked: string
  onReceive(): void
  onReceiveMarked(): void
  onAdd(): void
}) {
  // Here disabled comes after the spread, so a step that sets its own value cannot undo the block
  // while an errand runs.
  const step = (props: NextStepProps) => (
    <NextStep ref={ref} shortcut="Ctrl+Enter" {...props} disabled={!!busy || props.disabled} />
  )
  // Where locked holds a reason, the button stays visible but disabled, the reason replaces its
  // hint and the total is dropped.
  const receives = (props: NextStepProps) =>
    step(locked ? { ...props, disabled: true, hint: locked, total: undefined } : props)
  if (marked.length)
    return receives({
      children: `Receber ${marked.length} no estoque`,
      hint: `custo estimado ${moneyText(costOf(marked))}`,
      onClick: onReceiveMarked,
    })
  if (chosen)
    return receives({
      children: 'Comprei',
      title: 'Marcar compra e dar entrada no estoque',
      total: chosen.estimated_cost,
      onClick: onReceive,
    })
  if (data?.totalItems === 0 && !locked) return step({ children: 'Adicionar produto', onClick: onAdd })
  // Also reached before data has loaded: totalItems is then undefined, which is not 0, so the
  // print button appears disabled.
  return step({
    children: 'Imprimir lista',
    busy: busy === 'print' && 'Imprimindo…',
    disabled: !data?.totalItems,
    hint: data && `${data.totalItems} produto(s) • custo estimado ${moneyText(data.estimatedCost)}`,
    onClick: print,
  })
}
