/*
 * Edits the technical codes, cross references and warranty of one part. The text inputs keep their
 * own values and are read from the form on saving, while the months live in state. Saving first
 * fetches the part's full details, lays the typed values over them and sends the whole back; then
 * the caller is told to reload and the dialog closes.
 */
import { useState } from 'react'
import { textOf } from '../../../../../common/fields'
import { rendererApi } from '../../../../../ui/shell/client'
import { Dialog, DialogActions } from '../../../../../ui/shell/kit/dialogs/Dialog'
import { Field } from '../../../../../ui/shell/kit/fields/Field'
import { NumberInput } from '../../../../../ui/shell/kit/fields/NumberInput'
import { leadThroughForm } from '../../../../../ui/shell/kit/fields/next-field'
import { notify } from '../../../../../ui/shell/kit/notices/notify'
import { useRun } from '../../../../../ui/shell/use-run'
import type { FoundPart } from '../../../main/records'

/**
 * One list makes both the inputs and the names read from the form, so a code added here is shown
 * and saved alike.
 */
const codes = [
  ['part_number', 'Número da peça'],
  ['manufacturer_code', 'Código do fabricante'],
  ['oem_code', 'Código OEM'],
] as const

/** The codes by which a part is asked for at the counter. */
export function CodesDialog({ part, onSaved, onClose }: { part: FoundPart; onSaved(): void; onClose(): void }) {
  // A part without a warranty starts at zero months, and zero is what gets saved if nobody changes
  // it.
  const [months, setMonths] = useState(part.warranty_months ?? 0)
  const { busy, run } = useRun()

  const save = (form: FormData) =>
    run('save', async () => {
      // The cross references have their own textarea, so their name is added by hand.
      const typed = Object.fromEntries(
        [...codes.map(([name]) => name), 'cross_reference'].map(name => [name, textOf(form.get(name))]),
      )
      // The other technical data go along as they are: what is missing would be emptied.
      const { product } = await rendererApi.invoke('autoparts:product:details', { productId: part.id })
      // Order matters: later entries win, so what was typed replaces the fetched values.
      const changed = { ...product, ...typed, warranty_months: months, productId: part.id }
      await rendererApi.invoke('autoparts:product-metadata:save', changed)
      notify('Códigos técnicos da peça atualizados.')
      // Reached just after a successful save; a failed call leaves the dialog open with what was
      // typed.
      onSaved()
      onClose()
    })

  return (
    <Dialog
      title="Códigos da peça"
      busy={!!busy}
      onKeyDown={leadThroughForm}
      onClose={onClose}
      onSubmit={save}
      actions={
        <DialogActions busy={!!busy} onCancel={onClose}>
          Salvar códigos
        </DialogActions>
      }
    >
      <p className="quiet">{part.name}</p>
      <div className="fields">
        {codes.map(([name, label]) => (
          <Field key={name} label={label}>
            <input className="input" name={name} data-codes autoComplete="off" defaultValue={textOf(part[name])} />
          </Field>
        ))}
        <Field label="Garantia em meses">
          <NumberInput ariaLabel="Garantia em meses" decimals={0} value={months} onValueChange={setMonths} />
        </Field>
        <Field label="Referências cruzadas" full>
          <textarea
            className="input"
            name="cross_reference"
            rows={3}
            placeholder="Separe códigos equivalentes por vírgula"
            defaultValue={textOf(part.cross_reference)}
          />
        </Field>
      </div>
    </Dialog>
  )
}
