import { useState } from 'react'
import { textOf } from '../../../../../common/fields'
import { Dialog, DialogActions } from '../../../../../ui/shell/kit/dialogs/Dialog'
import { Field } from '../../../../../ui/shell/kit/fields/Field'
import { NumberInput } from '../../../../../ui/shell/kit/fields/NumberInput'
import type { FoundPart } from '../../../main/records'

const codes = [
  ['part_number', 'Número da peça'],
  ['manufacturer_code', 'Código do fabricante'],
  ['oem_code', 'Código OEM'],
] as const

export type PartCodes = Pick<FoundPart, (typeof codes)[number][0] | 'cross_reference' | 'warranty_months'>

/** The codes by which a part is asked for at the counter. */
export function CodesDialog({
  part,
  busy,
  onSave,
  onClose,
}: {
  part: FoundPart
  busy: boolean
  onSave(codes: PartCodes): void
  onClose(): void
}) {
  const [months, setMonths] = useState(part.warranty_months ?? 0)
  return (
    <Dialog
      title="Códigos da peça"
      busy={busy}
      onClose={onClose}
      onSubmit={form => {
        const typed = (name: string) => textOf(form.get(name))
        onSave({
          part_number: typed('part_number'),
          manufacturer_code: typed('manufacturer_code'),
          oem_code: typed('oem_code'),
          cross_reference: typed('cross_reference'),
          warranty_months: months,
        })
      }}
      actions={
        <DialogActions busy={busy} onCancel={onClose}>
          Salvar códigos
        </DialogActions>
      }
    >
      <p className="quiet">{part.name}</p>
      <div className="fields">
        {codes.map(([name, label]) => (
          <Field key={name} label={label}>
            <input className="input" name={name} autoComplete="off" defaultValue={textOf(part[name])} />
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
