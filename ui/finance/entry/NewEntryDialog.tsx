import { useMemo, useState } from 'react'
import { type Fields, textOf } from '../../../common/fields'
import type { SavedEntry } from '../../../common/finance/entry-form'
import type { ChosenSlip } from '../../../main/finance/slips/choose'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { mayLeave } from '../../shell/kit/dialogs/may-leave'
import { moneyText } from '../../shell/kit/fields/money-text'
import { RecordDialog } from '../../shell/kit/record/RecordDialog'
import { isChanged, useEdited } from '../../shell/kit/record/record'
import { type Section, Sections } from '../../shell/kit/record/Sections'
import { useSaving } from '../../shell/kit/record/use-saving'
import { formatIsoDate } from '../../shell/words/dates'
import { EntrySummary } from './EntrySummary'
import { entryForm, entryRefusals, type PartId } from './entry'
import { LinksPart, MainPart, PaymentPart } from './parts'

/** A bill on its way into the ledger, typed or read from its slip. Nothing is stored before the corner is pressed. */
export function NewEntryDialog({
  first,
  slip,
  today,
  onClose,
  onSaved,
}: {
  /** What stands in the fields at the beginning. */
  first: Fields
  /** Where it was read from. */
  slip?: ChosenSlip
  today: string
  onClose(): void
  onSaved(entry: SavedEntry): void
}) {
  const { record, loaded, edit } = useEdited(() => ({ loaded: first, record: first }))
  const [open, setOpen] = useState<PartId | undefined>('main')
  // Nobody is told of a mistake before having tried to save.
  const [checked, setChecked] = useState(false)
  const { busy, refusal, run } = useSaving<PartId>()
  const refusals = useMemo(
    () => [...(checked ? entryRefusals(record) : []), ...(refusal ? [refusal] : [])],
    [checked, record, refusal],
  )

  async function save() {
    setChecked(true)
    const [wrong] = entryRefusals(record)
    if (wrong) return wrong
    return run(
      async () => {
        onSaved(await rendererApi.invoke('finance:save', entryForm(record)))
        return undefined
      },
      failure => ({ message: errorMessage(failure, 'Não foi possível salvar o lançamento.') }),
    )
  }

  async function leave() {
    if (busy) return
    if (await mayLeave(isChanged(record, loaded), 'neste lançamento')) onClose()
  }

  const part = (id: PartId, title: string, holds: unknown[], content: Section<PartId>['content']): Section<PartId> => ({
    id,
    title,
    holds: holds.map(textOf).filter(Boolean).join(' • '),
    changes: 0,
    faults: refusals.filter(({ tab }) => tab === id).length,
    content,
  })
  const parts = [
    part(
      'main',
      'Dados principais',
      [record.description, record.amount && moneyText(record.amount), formatIsoDate(record.due_date, '')],
      <MainPart today={today} />,
    ),
    part(
      'links',
      'Cliente ou fornecedor',
      record.supplier_id || record.customer_id
        ? ['cadastro vinculado']
        : [record.supplier_name || record.person, record.supplier_document],
      <LinksPart />,
    ),
    part('payment', 'Pagamento e controle', [record.payment_method, record.bank_account], <PaymentPart />),
  ]

  return (
    <RecordDialog
      className="bill-entry"
      title={slip ? 'Conferir boleto e criar conta a pagar' : 'Novo lançamento financeiro'}
      record={record}
      loaded={loaded}
      edit={edit}
      refusals={refusals}
      parts={parts}
      onPart={setOpen}
      note={
        slip
          ? 'Revise valor, vencimento e fornecedor. O arquivo original ficará disponível nesta conta.'
          : 'Ao marcar como pago, o lançamento entra imediatamente no resultado financeiro.'
      }
      saveLabel="Salvar lançamento"
      busy={busy && 'Salvando...'}
      onSave={save}
      onClose={onClose}
      onEscape={leave}
      summary={<EntrySummary slip={slip} />}
    >
      <Sections sections={parts} open={open} onOpen={setOpen} />
    </RecordDialog>
  )
}
