/*
 * Confirms a removal and carries it out through costs:delete-safe, either for one entry by its id
 * or for a whole series by its group. Both buttons share one remove function and one useRun, whose
 * busy name tells which of them is working while both are disabled. The caller gets a finished
 * message and is left to close the dialog and reload.
 */
import type { CostListRow } from '../../../common/finance/cost'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { Notice } from '../../shell/kit/notices/Notice'
import { useRun } from '../../shell/use-run'
import { formatIsoDate } from '../../shell/words/dates'
import { nameOf } from './words'

/** Asks once more; of a series, whether all of it goes or only the entry that was chosen. */
export function RemoveCostDialog({
  entry,
  onClose,
  onDone,
}: {
  entry: CostListRow
  onClose(): void
  onDone(message: string): void
}) {
  const { busy, run, failure } = useRun()
  // This is both the flag for the series wording and the value that is sent. It is falsy for a
  // single entry, and also for an instalment without a group, which can then only be removed
  // alone.
  const group = entry.installment_count > 1 && entry.recurrence_group
  // onDone is called inside the run, after the request, so a refused removal never reports
  // success; the dialog stays open with the failure in its notice.
  const remove = (name: string, choice: { id: number } | { group: string }) =>
    run(
      name,
      async () => {
        const { restoredItems } = await rendererApi.invoke('costs:delete-safe', choice)
        // The message depends on what the request reports as put back: 2 restored items are named
        // as such, 0 gives the wording about recalculated results.
        onDone(
          restoredItems > 0
            ? `Lançamento removido e estoque estornado em ${restoredItems} produto(s).`
            : 'Lançamento removido e resultados recalculados.',
        )
      },
      'Não foi possível excluir.',
    )
  const question = entry.kind === 'waste' ? 'Excluir este desperdício?' : 'Excluir esta despesa?'
  // The id alone is sent even for an entry of a series, which leaves the other instalments out of
  // the request.
  const one = () => remove('one', { id: entry.id })
  return (
    <Dialog
      title={group ? 'Excluir da série' : question}
      wide={!!group}
      busy={!!busy}
      onClose={onClose}
      actions={
        <>
          <Button onClick={onClose} disabled={!!busy}>
            Voltar
          </Button>
          {group && (
            <Button busy={busy === 'all' && 'Excluindo...'} disabled={!!busy} onClick={() => remove('all', { group })}>
              Excluir toda a série
            </Button>
          )}
          <Button look="primary" danger busy={busy === 'one' && 'Excluindo...'} disabled={!!busy} onClick={one}>
            {group ? 'Excluir somente esta parcela' : 'Excluir'}
          </Button>
        </>
      }
    >
      <Notice of={{ error: failure.message }} />
      <b>
        {nameOf(entry)} • {formatIsoDate(entry.entry_date)}
      </b>
      {group && (
        <p>
          Parcela {entry.installment_number} de {entry.installment_count}. Deseja excluir toda a série/parcelamento?
        </p>
      )}
      {entry.stock_item_count > 0 && <p>A quantidade volta ao estoque com histórico de estorno.</p>}
    </Dialog>
  )
}
