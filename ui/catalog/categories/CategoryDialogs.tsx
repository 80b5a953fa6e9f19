/*
 * Two dialogs that act on a whole list of category ids at once: one edits them, the other deletes
 * them. Both keep the user's choices in local state and send them through an action hook only on
 * submit. That action's `busy` flag drives the dialog, and the action itself is handed to a
 * `Notice`. On success each shows a message built from the counts in the answer and then calls
 * `onDone`; cancelling goes through `onClose` and sends nothing.
 */
import { useState } from 'react'
import type { ListedCategory } from '../../../main/records/categories'
import { Check } from '../../shell/kit/choices/Check'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'
import { bulkStep } from '../../shell/words/bulk-step'
import { ColourDot } from './ColourDot'

/**
 * These keys are also the field names sent to 'categories:bulk-update'. `ticked` and `values` use
 * the same keys, so a new bulk field has to be added in all three places.
 */
const names = { active: 'Status', color: 'Cor', description_append: 'Substituir descrição' }

type Props = { ids: readonly number[]; onClose(): void; onDone(): void }

/** Changes what is ticked of all chosen categories, and nothing else. */
export function CategoryBulkDialog({ ids, onClose, onDone }: Props) {
  // Ticks are kept apart from the values, so unticking a field only disables its input, and what
  // was entered is still there when it is ticked again.
  const [ticked, setTicked] = useState({ active: false, color: false, description_append: false })
  const [values, setValues] = useState({ active: 1, color: '#2563eb', description_append: '' })
  const save = useAction('categories:bulk-update', ({ count }) => {
    notify(`${count} categoria(s) atualizada(s).`)
    onDone()
  })
  // Only ticked fields go into the request. With just the colour ticked this is `{ color:
  // '#2563eb' }`, although `values` also holds a status of 1 and an empty description; with
  // nothing ticked it is an empty object.
  const changes = Object.fromEntries(Object.entries(values).filter(([name]) => ticked[name as keyof typeof ticked]))
  // Readable pairs for the button's wording, while `save` gets the raw `changes`. Status is stored
  // as 1 or 0, so it needs words: `active: 0` becomes `['Status', 'Desativar']`.
  const named = Object.entries(changes).map(([name, value]) => {
    const label = names[name as keyof typeof names]
    return [label, name === 'active' ? (value ? 'Ativar' : 'Desativar') : String(value)] as const
  })
  const tick = (name: keyof typeof names) => (
    <Check checked={ticked[name]} onChange={on => setTicked({ ...ticked, [name]: on })}>
      {names[name]}
    </Check>
  )
  return (
    <Dialog
      title={`Editar ${ids.length} categorias`}
      busy={save.busy}
      onClose={onClose}
      onSubmit={() => save({ ids, changes })}
      actions={
        <DialogActions busy={save.busy && 'Aplicando...'} onCancel={onClose}>
          {bulkStep(named, `${ids.length} categoria(s)`)}
        </DialogActions>
      }
    >
      <Head title="Alteração em massa" below="Marque somente o que deseja aplicar nas categorias selecionadas." />
      <Notice of={save} />
      {tick('active')}
      <select
        className="input"
        aria-label="Status"
        disabled={!ticked.active}
        value={values.active}
        onChange={event => setValues({ ...values, active: Number(event.target.value) })}
      >
        <option value={1}>Ativar</option>
        <option value={0}>Desativar</option>
      </select>
      {tick('color')}
      <input
        className="input"
        type="color"
        aria-label="Cor"
        disabled={!ticked.color}
        value={values.color}
        onChange={event => setValues({ ...values, color: event.target.value })}
      />
      {tick('description_append')}
      <input
        className="input"
        aria-label="Substituir descrição"
        placeholder="Nova descrição para todas as selecionadas."
        disabled={!ticked.description_append}
        value={values.description_append}
        onChange={event => setValues({ ...values, description_append: event.target.value })}
      />
    </Dialog>
  )
}

/** Takes categories away. Where their products go is decided here. */
export function CategoryDeleteDialog({
  ids,
  known,
  choices,
  onClose,
  onDone,
}: Props & { known: readonly ListedCategory[]; choices: readonly ListedCategory[] }) {
  // 0 stands for "Sem categoria". Select values arrive as strings, hence the `Number` on change.
  const [replacementId, setReplacement] = useState(0)
  const remove = useAction('categories:delete', ({ removed, movedProducts }) => {
    // A count of 0 leaves this sentence out. With 2 removed and 5 moved the message reads "2
    // categoria(s) excluída(s). 5 produto(s) movido(s)."
    const moved = movedProducts ? `${movedProducts} produto(s) movido(s).` : ''
    notify(`${removed} categoria(s) excluída(s). ${moved}`, 'warning')
    onDone()
  })
  // Follows the order of `ids` and skips an id that `known` does not hold, because an empty array
  // adds nothing in `flatMap`. This list is for display only: the title counts `ids`, and the
  // request sends all of them.
  const shown = ids.flatMap(id => known.find(category => category.id === id) ?? [])
  // The target list below leaves out every category in `ids`, so products cannot be sent to one
  // that is deleted in the same step.
  return (
    <Dialog
      title={`Excluir ${ids.length} categoria(s)`}
      busy={remove.busy}
      onClose={onClose}
      onSubmit={() => remove({ ids, replacementId })}
      actions={
        <DialogActions danger busy={remove.busy && 'Excluindo...'} onCancel={onClose}>
          Excluir categorias
        </DialogActions>
      }
    >
      <Notice type="info">
        <b>Os produtos não serão apagados</b>
        <br />
        Mova-os para outra categoria ou deixe-os sem categoria. Vendas e históricos permanecem intactos.
      </Notice>
      <Notice of={remove} />
      <ul className="bill">
        {shown.map(({ id, name, color, product_count }) => (
          <li key={id}>
            <ColourDot colour={color} />
            <span className="two">{name}</span>
            <small>{product_count} produto(s)</small>
          </li>
        ))}
      </ul>
      <Field label="Mover produtos para" full>
        <select className="input" value={replacementId} onChange={event => setReplacement(Number(event.target.value))}>
          <option value={0}>Sem categoria</option>
          {choices
            .filter(({ id }) => !ids.includes(id))
            .map(({ id, name, parent_id, parent_name }) => (
              <option key={id} value={id}>
                {parent_id ? `${parent_name} › ${name}` : name}
              </option>
            ))}
        </select>
      </Field>
    </Dialog>
  )
}
