/*
 * Puts the panel that fits the kind of the chosen line beside the list, and one main button under
 * it. The two are decided apart: the panel by the kind alone, the button by `nextStepOf`, which
 * also weighs `manages` and the state of the return. A quarantined item can therefore be on show
 * while the button offers a new return from a sale. Dialogs are only asked for through `show`;
 * printing is run from here.
 */
import type { Ref } from 'react'
import { NextStep, type NextStepProps } from '../../shell/kit/buttons/NextStep'
import { useRun } from '../../shell/use-run'
import { formatQuantity3 } from '../../shell/words/formats'
import type { ShowDialog } from '../dialogs/types'
import type { Returns } from '../list/use-returns'
import { printReturnReceipt } from '../print-receipt'
import { ChosenApart } from './ChosenApart'
import { ChosenContainer } from './ChosenContainer'
import { ChosenReturn } from './ChosenReturn'
import { type Chosen, nextStepOf } from './chosen'
import { ReturnsOverview } from './ReturnsOverview'

type Props = {
  chosen: Chosen | undefined
  list: Returns
  manages: boolean
  corner: Ref<HTMLButtonElement>
  show: ShowDialog
}

/** What stands beside the list: the line that was chosen, or what the shop's returns come to; and the next step. */
export function ChosenLine({ chosen, list, manages, corner, show }: Props) {
  const { busy, run } = useRun()
  // Choosing 0 closes the panel, which counts on no row having the id 0.
  const onClose = () => list.choose(0)
  return (
    <>
      {chosen?.kind === 'container' ? (
        <ChosenContainer row={chosen.row} onClose={onClose} />
      ) : chosen?.kind === 'return' ? (
        <ChosenReturn
          of={chosen.entry}
          onCancel={manages ? () => show({ kind: 'cancel', entry: chosen.entry }) : undefined}
          onClose={onClose}
        />
      ) : chosen ? (
        <ChosenApart item={chosen.item} onClose={onClose} />
      ) : (
        <ReturnsOverview of={list.data} />
      )}
      <NextStep ref={corner} shortcut="Ctrl+Enter" {...nextStep()} />
    </>
  )

  function nextStep(): NextStepProps {
    const next = nextStepOf(chosen, manages)
    // The kind is tested again because the word from `nextStepOf` does not narrow `chosen` for
    // TypeScript.
    if (next === 'container' && chosen?.kind === 'container') {
      const { row } = chosen
      return {
        children: row.product_unavailable ? 'Encerrar pendência' : 'Devolvido',
        hint: `${formatQuantity3(row.quantity_remaining)} ${row.unit}`,
        onClick: () => show({ kind: 'container', row }),
      }
    }
    if (next === 'print' && chosen?.kind === 'return') {
      // 'print' is answered only for an entry with `financial`, and the `!` below rests on that.
      // 1250 cents become a total of 12.5.
      const { id, financial } = chosen.entry
      return {
        children: 'Imprimir',
        title: 'Imprimir comprovante / código',
        total: financial!.amount_cents / 100,
        busy: !!busy,
        onClick: () => run('print', () => printReturnReceipt(id!)),
      }
    }
    if (next === 'quarantine' && chosen?.kind === 'apart')
      return {
        children: 'Resolver destino',
        hint: 'liberar para revenda ou confirmar como perda',
        onClick: () => show({ kind: 'quarantine', item: chosen.item }),
      }
    // Reached with nothing chosen, with a return that has no `financial`, and with a quarantined
    // item that is cancelled or that this user may not decide.
    return {
      children: 'Devolver produtos',
      hint: 'da venda, por crédito, dinheiro ou PIX',
      onClick: () => show({ kind: 'sale' }),
    }
  }
}
