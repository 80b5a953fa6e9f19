/*
 * A form for creating a category or editing a stored one, decided by whether `category` is given.
 * The record is first turned into plain form values, which serve both as the starting state and as
 * the baseline that submit compares with. A new category is sent whole, a stored one as its
 * differences. After the answer the user is told whether products were renamed along with it, and
 * `onSaved` is called.
 */
import { useState } from 'react'
import type { ListedCategory } from '../../../main/records/categories'
import { Switch } from '../../shell/kit/choices/Switch'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { leadThroughForm } from '../../shell/kit/fields/next-field'
import { Head } from '../../shell/kit/figures/Head'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useAction } from '../../shell/request'

/**
 * Has the same keys as the form values of a stored category, so both cases share one state type.
 * An empty `parent_id` means a main category; it is a string because it feeds a select.
 */
const newCategory = { name: '', parent_id: '', description: '', color: '#2563eb', active: 1 }

/** One category. Of a stored one only what was changed is sent. */
export function CategoryEditor({
  category,
  choices,
  onClose,
  onSaved,
}: {
  /** Missing for a new one. */
  category: ListedCategory | undefined
  /**
   * Candidates for the parent; `main` below narrows them down.
   */
  choices: readonly ListedCategory[]
  onClose(): void
  onSaved(): void
}) {
  // Nulls become empty strings, since the inputs need a value to stay controlled. Because submit
  // compares with these values and not with the raw record, a filled-in default is no change: a
  // category without a colour shows #2563eb, and saving it untouched sends no colour. Any `active`
  // other than 0 counts as 1.
  const loaded = category
    ? {
        name: category.name,
        parent_id: String(category.parent_id ?? ''),
        description: category.description ?? '',
        color: category.color || newCategory.color,
        active: category.active === 0 ? 0 : 1,
      }
    : newCategory
  // State takes `loaded` on the first render only, while `loaded` is rebuilt from `category` on
  // each one. To edit another category the dialog must be mounted afresh, for instance under
  // another key.
  const [fields, setFields] = useState(loaded)
  const save = useAction('categories:save', ({ renamedProducts }) => {
    notify(
      renamedProducts
        ? `Categoria salva e ${renamedProducts} produto(s) atualizado(s).`
        : 'Categoria salva com sucesso.',
    )
    onSaved()
  })
  // Merges into the fields of the current render, so use one call per event and put several
  // changes into one object; a second call would start from the same old fields and drop the
  // first.
  const set = (change: Partial<typeof loaded>) => setFields({ ...fields, ...change })

  function submit() {
    // Compared by value, so a field typed over and then put back is not sent. Renaming "Bebidas"
    // to "Sucos" gives `{ name: 'Sucos' }`.
    const changed = Object.entries(fields).filter(([field, value]) => value !== loaded[field as keyof typeof loaded])
    // Id 0 goes with a new category, which sends all fields plus a fixed icon. The icon is left
    // out for stored ones, so an edit does not touch it.
    save({ id: category?.id ?? 0, data: category ? Object.fromEntries(changed) : { ...fields, icon: 'folder' } })
  }

  // Only active categories without a parent may take a new subcategory, which keeps the choices
  // here to two levels.
  const main = choices.filter(({ id, parent_id, active }) => !parent_id && active !== 0 && id !== category?.id)
  // The parent's name comes from the record itself. The locked select therefore has an option
  // matching its value even when the parent is inactive or not among `choices`.
  const parent = category?.parent_name
  return (
    <Dialog
      title={category ? 'Editar categoria' : 'Nova categoria ou subcategoria'}
      wide
      busy={save.busy}
      onClose={onClose}
      onKeyDown={leadThroughForm}
      onSubmit={submit}
      actions={
        <DialogActions busy={save.busy && 'Salvando...'} onCancel={onClose}>
          Salvar categoria
        </DialogActions>
      }
    >
      <Head
        title={category ? 'Atualize a organização' : 'Crie uma categoria ou subcategoria'}
        below="Ao renomear, os produtos vinculados são atualizados automaticamente."
      />
      <Notice of={save} />
      <div className="fields">
        <Field label="Nome da categoria">
          <input
            className="input"
            required
            autoFocus
            maxLength={100}
            placeholder="Ex.: Bebidas, Higiene, Congelados"
            value={fields.name}
            onChange={event => set({ name: event.target.value })}
          />
        </Field>
        <Field
          label="Onde ela fica"
          hint={category && 'Para não desorganizar produtos e relatórios, o nível não muda depois de criado.'}
        >
          <select
            className="input"
            disabled={!!category}
            value={fields.parent_id}
            onChange={event => set({ parent_id: event.target.value })}
          >
            <option value="">Categoria principal</option>
            {category?.parent_id && <option value={category.parent_id}>Subcategoria de {parent}</option>}
            {!category &&
              main.map(({ id, name }) => (
                <option key={id} value={id}>
                  Subcategoria de {name}
                </option>
              ))}
          </select>
        </Field>
        <Field label="Descrição" full>
          <textarea
            className="input"
            rows={4}
            placeholder="Descrição curta para sua equipe."
            value={fields.description}
            onChange={event => set({ description: event.target.value })}
          />
        </Field>
        <Field label="Cor de identificação">
          <input
            className="input"
            type="color"
            value={fields.color}
            onChange={event => set({ color: event.target.value })}
          />
        </Field>
        <Switch checked={fields.active === 1} onChange={on => set({ active: on ? 1 : 0 })}>
          <span className="two">
            Categoria ativa no PDV
            <small className="quiet">Desative para esconder dos filtros sem apagar os produtos.</small>
          </span>
        </Switch>
      </div>
      <small className="quiet">A ordem é alfabética e automática em todo o PDV.</small>
    </Dialog>
  )
}
