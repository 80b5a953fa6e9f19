/*
 * Edits a supplier in three sections and stores him by update or insert, depending on whether the
 * record has an id. The record as loaded is kept beside the one being typed, and the changes,
 * section counts and refusals are derived from the two. Saving first checks the record, then sends
 * only the changes, and tells the parent after the request has succeeded. The fields and the
 * summary read the record through the surrounding RecordDialog rather than from props.
 */
import { useMemo, useState } from 'react'
import { documentText } from '../../../common/documents'
import { type Fields, idOf, textOf } from '../../../common/fields'
import { phoneText } from '../../../common/text'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { mayLeave } from '../../shell/kit/dialogs/may-leave'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Initials } from '../../shell/kit/figures/Initials'
import { Line } from '../../shell/kit/figures/Line'
import { notify } from '../../shell/kit/notices/notify'
import { RecordDialog } from '../../shell/kit/record/RecordDialog'
import { useEdited, useRecord } from '../../shell/kit/record/record'
import { type Section, Sections } from '../../shell/kit/record/Sections'
import { useSaving } from '../../shell/kit/record/use-saving'
import { formatDate } from '../../shell/words/dates'
import { AddressPart, ContactPart, PaymentPart } from './parts'
import {
  addressLine,
  changesIn,
  contactLine,
  editableSupplier,
  isStored,
  type PartId,
  paymentLine,
  supplierChanges,
  supplierRefusals,
} from './supplier'

/** One supplier in all his parts, known or new. Nothing is stored before the corner is pressed. */
export function SupplierEditor({
  supplier = {},
  onClose,
  onSaved,
}: {
  /** As he was read. Without an id he is new. */
  supplier?: Fields
  onClose(): void
  onSaved(): void
}) {
  // Both sides start as the same prepared object. With whatsapp '' and phone '1130004411' the
  // field shows the phone, and since loaded holds it too, merely opening the supplier counts as no
  // change.
  const { loaded, record, edit } = useEdited(() => {
    const first = editableSupplier(supplier)
    return { loaded: first, record: first }
  })
  const [open, setOpen] = useState<PartId | undefined>('contact')
  // Nobody is told of a mistake before having tried to save.
  const [checked, setChecked] = useState(false)
  const { busy, refusal, run } = useSaving<PartId>()
  const stored = isStored(record)
  // For a new supplier loaded is nearly bare, so this holds the filled columns and serves the
  // insert as well as the update.
  const changes = useMemo(() => supplierChanges(loaded, record), [loaded, record])
  // Once a save has been tried the checks run again on each edit, so a message goes away when its
  // field is corrected. A refusal from the saving itself is added at the end.
  const refusals = useMemo(
    () => [...(checked ? supplierRefusals(loaded, record) : []), ...(refusal ? [refusal] : [])],
    [checked, loaded, record, refusal],
  )

  // The notice and onSaved come after the awaited request. If it rejects, neither happens, the
  // editor is not told to close, and the failure reaches the handler given to run.
  async function store() {
    const table = 'suppliers'
    if (stored) await rendererApi.invoke('db:update', { table, id: idOf(record.id), data: changes })
    else await rendererApi.invoke('db:insert', { table, data: { ...changes, active: 1 } })
    notify('Fornecedor salvo com dados comerciais completos')
    onSaved()
    return undefined
  }
  // Checks the record afresh instead of reading refusals, which is still empty on the first try
  // because checked only takes effect with the next render. The first refusal is returned and
  // store is not run.
  async function save() {
    const [wrong] = supplierRefusals(loaded, record)
    setChecked(true)
    return wrong ?? run(store, failure => ({ message: errorMessage(failure) }))
  }

  // Escape does nothing while a save is under way. Otherwise mayLeave decides, being told whether
  // there are changes, and the editor closes only if it agrees.
  async function leave() {
    if (busy) return
    if (await mayLeave(Object.keys(changes).length > 0, 'neste fornecedor')) onClose()
  }

  // A new supplier shows no change counts. For a stored one a typed WhatsApp number puts both
  // whatsapp and phone into changes but counts as 1, since phone belongs to no section.
  const part = (id: PartId, title: string, holds: string, content: Section<PartId>['content']): Section<PartId> => ({
    id,
    title,
    holds,
    changes: stored ? changesIn(id, changes) : 0,
    faults: refusals.filter(({ tab }) => tab === id).length,
    content,
  })
  const parts = [
    part('contact', 'Empresa e contato', contactLine(record), <ContactPart />),
    part('address', 'Endereço', addressLine(record), <AddressPart />),
    part('payment', 'Pagamento e observações', paymentLine(record), <PaymentPart />),
  ]
  return (
    <RecordDialog
      title={`${stored ? 'Editar' : 'Cadastrar'} fornecedor`}
      record={record}
      loaded={loaded}
      edit={edit}
      refusals={refusals}
      parts={parts}
      onPart={setOpen}
      changes={stored ? parts.reduce((sum, { changes }) => sum + changes, 0) : undefined}
      note="Os dados são usados nas compras, notas de entrada e contas a pagar."
      saveLabel="Salvar fornecedor"
      busy={busy && 'Salvando...'}
      onSave={save}
      onClose={onClose}
      onEscape={leave}
      summary={<Summary />}
    >
      <Sections sections={parts} open={open} onOpen={setOpen} />
    </RecordDialog>
  )
}

/** The supplier as papers name him, and what the shop bought. */
function Summary() {
  // Reads the record being edited, so name, number and address follow the typing before anything
  // is stored.
  const { record } = useRecord()
  const name = textOf(record.name)
  return (
    <section className="aside" aria-label="Resumo do fornecedor">
      <div className="profile">
        <Initials of={name || 'FO'} />
        <Head
          above={documentText(record.document)}
          title={name || 'Novo fornecedor'}
          below={phoneText(record.whatsapp) || 'Sem telefone'}
        />
      </div>
      <p>{addressLine(record) || 'Endereço não informado'}</p>
      {isStored(record) && 'purchase_total' in record && (
        <dl className="bill">
          <Line name="Total comprado">{moneyText(record.purchase_total)}</Line>
          <Line name="Última compra">{formatDate(record.last_purchase)}</Line>
          <Line name="A pagar" strong>
            {moneyText(record.open_payables)}
          </Line>
        </dl>
      )}
    </section>
  )
}
