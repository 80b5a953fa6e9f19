import { type FocusEvent, useState } from 'react'
import { writtenNumber } from '../../../../common/fields'
import { Check } from '../../../shell/kit/choices/Check'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { Field } from '../../../shell/kit/fields/Field'
import { typeInto } from '../../../shell/kit/fields/type-into'
import { Head } from '../../../shell/kit/figures/Head'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { useAction } from '../../../shell/request'
import { bulkStep } from '../../../shell/words/bulk-step'
import { type BulkField, bulkSections, changesIn } from './bulk-fields'

/** Changes many products in one go: those that are marked, or a whole category. */
export function BulkEditDialog({
  ids,
  category,
  categories,
  onClose,
  onSaved,
}: {
  ids: readonly number[]
  category: string
  categories: readonly string[]
  onClose(): void
  onSaved(): void
}) {
  const save = useAction('products:bulk-update', ({ count, withoutCost }) => {
    const left = withoutCost ? ` ${withoutCost} sem custo: a margem alvo não mudou o preço.` : ''
    notify(`${count} produto(s) atualizado(s) em massa.${left}`, withoutCost ? 'warning' : 'success')
    onSaved()
  })

  const sections = bulkSections(categories)
  const [changes, setChanges] = useState<[string, string][]>([])

  function submit(values: FormData) {
    const changes = Object.fromEntries([...values].filter(([, value]) => value !== ''))
    save({ ids, category, mode: ids.length ? 'selected' : 'category', changes })
  }

  return (
    <Dialog
      title="Editar produtos em massa"
      extraWide
      keepsTyped
      busy={save.busy}
      onClose={onClose}
      onTyped={values => setChanges(changesIn(sections, values))}
      onSubmit={submit}
      actions={
        <>
          {/* Beside the button: the form is longer than the window. */}
          <Notice of={save} />
          <DialogActions busy={save.busy} onCancel={onClose}>
            {bulkStep(changes, ids.length ? `${ids.length} produto(s)` : category)}
          </DialogActions>
        </>
      }
    >
      <Head
        title={ids.length ? `${ids.length} produto(s) selecionado(s)` : `Todos da categoria ${category}`}
        below="Preencha somente o que deseja alterar. Os outros dados permanecem iguais."
      />
      {sections.map(({ title, text, fields }) => (
        <div key={title} className="fields">
          <Head title={title} below={text} />
          {title === 'Fiscal simplificado' && (
            <Check name="use_fiscal_defaults" value="1">
              <span className="two">
                Aplicar configuração fiscal central
                <small className="quiet">
                  Volta o CFOP para automático e usa os padrões cadastrados na Central Fiscal.
                </small>
              </span>
            </Check>
          )}
          {fields.map(field => (
            <Field key={field.name} label={field.label} hint={field.hint}>
              <BulkControl {...field} />
            </Field>
          ))}
        </div>
      ))}
    </Dialog>
  )
}

function BulkControl({ name, control }: BulkField) {
  if (control.kind === 'choice')
    return (
      <select className="input" name={name} defaultValue="">
        <option value="">Não alterar</option>
        {control.choices.map(([value, label]) => (
          <option key={value} value={value}>
            {label}
          </option>
        ))}
      </select>
    )
  if (control.kind === 'text' && control.lines)
    return <textarea className="input" name={name} rows={control.lines} placeholder={control.placeholder} />
  if (control.kind === 'number') return <Figure name={name} control={control} />
  return (
    <input
      className="input"
      name={name}
      autoComplete="off"
      placeholder={control.placeholder}
      inputMode={control.digits ? 'numeric' : undefined}
      maxLength={control.digits}
    />
  )
}

/** Emptied, it changes nothing. Whoever leaves it sees how it was read: of "1.250", that is 1,25. */
function Figure({ name, control }: { name: string; control: Extract<BulkField['control'], { kind: 'number' }> }) {
  const [text, setText] = useState('')
  // The corner says it, too.
  function showNumber({ currentTarget }: FocusEvent<HTMLInputElement>) {
    const number = writtenNumber(text)
    if (!text.trim() || Number.isNaN(number)) return
    const shown = number.toLocaleString('pt-BR', { useGrouping: false, maximumFractionDigits: control.decimals })
    if (shown !== text) typeInto(currentTarget, shown)
  }
  return (
    <input
      className="input"
      name={name}
      autoComplete="off"
      placeholder={control.placeholder}
      inputMode="decimal"
      value={text}
      onChange={event => setText(event.target.value)}
      onBlur={showNumber}
      // What is none is refused here and by the catalog, by its name.
      pattern={`${control.min === 0 ? '' : '-?'}[0-9.]*([,][0-9]{1,${control.decimals}})?`}
      title="Informe um número, como 12,50"
    />
  )
}
