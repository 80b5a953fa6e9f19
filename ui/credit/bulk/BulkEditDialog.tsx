/*
 * Applies one set of changes to all marked installments. On submit the form and the amount are
 * gathered into changes; an empty set is refused on the spot, and any other goes out with the ids
 * and the PIN. The answer then becomes a notice and the parent is told.
 */
import { useState } from 'react'
import { digitsIn } from '../../cash/form/PinField'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'
import { MarkedRows } from '../list/MarkedRows'
import { outdatedCodesText } from '../receipt/receipt'
import { BulkDialog, type BulkProps } from './BulkDialog'
import { changesOf } from './changes'

export function BulkEditDialog({ rows, onClose, onDone }: BulkProps) {
  // The money input reports its value through a callback, so the amount is held here and handed to
  // changesOf beside the form data. Null means no new amount was given.
  const [amount, setAmount] = useState<number | null>(null)
  const [refusal, refuse] = useState('')
  const save = useAction('credit:bulk-update', ({ count, outdatedCodes }) => {
    const done = `${count} parcela(s) atualizada(s) com auditoria.`
    // Codes made outdated by the change raise a warning that stays for 12 seconds; with 0 or no
    // such count, the plain notice is enough.
    if (outdatedCodes) notify(`${done} ${outdatedCodesText(outdatedCodes)}`, 'warning', 12_000)
    else notify(done)
    onDone()
  })

  function submit(values: FormData) {
    const changes = changesOf(values, amount)
    // Counts the keys, not their values: a change to 0 or to an empty text still counts, provided
    // changesOf has put its key there.
    const none = !Object.keys(changes).length
    // Set on every submit, also to empty. The dialog shows a refusal before the request's error,
    // so an old one left standing would hide what the next request answers.
    refuse(none ? 'Informe ao menos uma alteração para aplicar.' : '')
    if (!none) save({ installmentIds: rows.map(row => row.installment_id), pin: digitsIn(values, 'pin'), changes })
  }

  return (
    <BulkDialog
      verb="Editar"
      rows={rows}
      note={['Só os campos preenchidos serão alterados', 'O restante do acordo de cada cliente será preservado.']}
      submit={`Aplicar a ${rows.length} parcela(s)`}
      by={save}
      refusal={refusal}
      onClose={onClose}
      onSubmit={submit}
    >
      <MarkedRows of={rows} most={8} />
      <div className="fields">
        <Field label="Novo vencimento" hint="Opcional">
          <input className="input" name="dueDate" type="date" />
        </Field>
        <Field label="Mover vencimentos em dias" hint="Ex.: 10 ou -5">
          <input className="input" name="shiftDays" type="number" step={1} min={-3650} max={3650} />
        </Field>
        <Field label="Novo valor de cada parcela" hint="Opcional">
          <MoneyInput ariaLabel="Novo valor de cada parcela" value={amount} onValueChange={setAmount} />
        </Field>
        <Field label="Lembrete automático">
          <select className="input" name="reminder">
            <option value="">Manter como está</option>
            <option value="1">Ativar</option>
            <option value="0">Desativar</option>
          </select>
        </Field>
      </div>
      <Field label="Observação / acordo">
        <textarea
          className="input"
          name="note"
          rows={2}
          maxLength={1000}
          placeholder="Opcional: texto aplicado às parcelas selecionadas"
        />
      </Field>
    </BulkDialog>
  )
}
