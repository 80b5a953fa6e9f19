/*
 * Edits the category as a name, not as an id: the select and the text input both write
 * product.category through the same choose function. A button switches between them, and that
 * switch is the component's only own state. A name that matches no main category is still accepted
 * and marked as new in the list, while the hint tells the user that saving will create it.
 */
import { useState } from 'react'
import { textOf } from '../../../../common/fields'
import { Button } from '../../../shell/kit/buttons/Button'
import { RecordField } from '../../../shell/kit/record/fields'
import { foldWords } from '../../../shell/words/formats'
import { useEditor } from '../editor'

/** A category that the shop has, or the name of one that comes with the product. */
export function CategoryPicker() {
  const { product, edit, categories } = useEditor()
  const [creating, setCreating] = useState(false)
  const value = textOf(product.category)
  const main = categories.filter(({ parent_id }) => !parent_id)
  // Compared in folded form, while the extra option below appears on any exact mismatch. A name
  // that differs from a listed one only in what foldWords levels out therefore gets its own
  // option, without "(nova)".
  const known = !value || main.some(({ name }) => foldWords(name) === foldWords(value))
  // Subcategories belong to one main category, so the old one is dropped with each change,
  // including each key typed into a new name.
  const choose = (category: string) => edit({ category, subcategory: '' })
  return (
    <RecordField
      name="category"
      label="Categoria"
      hint={
        known
          ? 'Use uma categoria cadastrada ou crie uma sem sair daqui.'
          : 'Esta categoria será criada ao salvar o produto. Você pode ajustar o nome.'
      }
    >
      <span className="input picker">
        {creating ? (
          <input
            name="category"
            aria-label="Nome da nova categoria"
            placeholder="Ex.: Massas, Cereais, Conservas…"
            // biome-ignore lint/a11y/noAutofocus: whoever asked for a new category types its name.
            autoFocus
            maxLength={100}
            value={String(product.category ?? '')}
            onChange={event => choose(event.target.value)}
          />
        ) : (
          <select name="category" value={value} onChange={event => choose(event.target.value)}>
            <option value="">Sem categoria</option>
            {value && !main.some(({ name }) => name === value) && (
              <option value={value}>{known ? value : `${value} (nova)`}</option>
            )}
            {main.map(({ id, name, active }) => (
              <option key={id} value={name}>
                {active === 0 ? `${name} (desativada)` : name}
              </option>
            ))}
          </select>
        )}
        <Button
          look="ghost"
          onClick={event => {
            event.preventDefault()
            // Typing starts from an empty name. Going back to the list keeps what was typed, which
            // then stands there as the selected option.
            if (!creating) choose('')
            setCreating(!creating)
          }}
        >
          {creating ? 'Escolher existente' : 'Nova categoria'}
        </Button>
      </span>
    </RecordField>
  )
}
