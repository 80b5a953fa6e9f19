/*
 * Draws the form for the invoice's own data and the button that saves it. The fields are given
 * only a name; the record context hands them the typed record, the stored one and editHeader, so a
 * name here has to match a key of that record. A locked invoice keeps its fields in view, disabled
 * through the fieldset, and loses the foot with the save button.
 */
import { Button } from '../../shell/kit/buttons/Button'
import { MoneyField, SelectField, TextAreaField, TextField } from '../../shell/kit/record/fields'
import { changesText, RecordContext } from '../../shell/kit/record/record'
import type { OpenInvoice } from './use-invoice'

/** What the invoice says about itself. Its bills keep their amounts. */
export function HeaderPart({ invoice, locked }: { invoice: OpenInvoice; locked: boolean }) {
  // busy names the action under way: whichever it is, the button is disabled, but only 'header'
  // shows it as working.
  const { header, editHeader, busy, saveHeader } = invoice
  // The stored record may still be absent; the default gives the context an object to compare with
  // in that case too.
  const { record, stored = {}, changes } = header
  return (
    <RecordContext value={{ record, loaded: stored, edit: editHeader, refusals: [] }}>
      <fieldset className="fields" disabled={locked}>
        <TextField name="number" label="Número" />
        <TextField name="series" label="Série" />
        <SelectField
          name="model"
          label="Modelo"
          options={[
            ['55', 'NF-e 55'],
            ['65', 'NFC-e 65'],
          ]}
        />
        <TextField name="issueDate" label="Emissão" type="date" />
        <TextField name="entryDate" label="Entrada" type="date" />
        <TextField name="paymentTerms" label="Condição de pagamento" />
        <MoneyField name="freight" label="Frete" />
        <MoneyField name="taxes" label="Impostos" />
        <MoneyField name="discount" label="Desconto" />
        <TextField name="issuerName" label="Emitente" full />
        <TextAreaField name="notes" label="Observações" rows={3} />
      </fieldset>
      {!locked && (
        <div className="line-foot">
          <small className="quiet">
            O subtotal e o total são recalculados pelos itens. Contas já pagas não têm seus valores alterados
            automaticamente.
          </small>
          <Button
            busy={busy === 'header'}
            disabled={!!busy || !changes}
            title={changesText(changes) || 'Nada foi alterado'}
            onClick={saveHeader}
          >
            Salvar dados
          </Button>
        </div>
      )}
    </RecordContext>
  )
}
