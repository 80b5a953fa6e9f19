/*
 * Shows the record editor with a product that is already edited and already refused, so both marks
 * can be seen at once. The edited record, the loaded one and the refusals go into a context for
 * the fields inside the sections. The counts of changes are worked out here from the same two
 * records and given to each section.
 */
import { useMemo, useState } from 'react'
import { MoneyField, SelectField, SwitchField, TextAreaField, TextField } from '../record/fields'
import { isChanged, RecordContext, useEdited } from '../record/record'
import { Sections } from '../record/Sections'

const loaded = { name: 'Guaraná 2 L', price: 7.99, kind: 'product', favorite: 1, notes: '' }
/**
 * The tab is the id of a section below and the field is the name of an input in it. The number of
 * faults on each section is written by hand and has to agree with this list.
 */
const refusals = [{ tab: 'price', field: 'price', message: 'O preço está abaixo do custo.' }]
/**
 * Lists the fields by section for counting changes. A field added to a section's content must be
 * added here as well, or its edits do not count.
 */
const fieldsOf = { main: ['name', 'kind', 'notes'], price: ['price', 'favorite'] }

/** A record in its parts: what was changed and what is wrong say so at their place. */
export function Record() {
  // The spread copies the loaded values before setting the price, so the loaded record keeps 7.99
  // to compare with 4.99.
  const { record, edit } = useEdited(() => ({ loaded, record: { ...loaded, price: 4.99 } }))
  const [open, setOpen] = useState<string | undefined>('price')
  // The memo keeps the same context object when only the open section changes, so the fields are
  // not rendered again on its account. The loaded record and the refusals are module constants and
  // need no place among the dependencies.
  const context = useMemo(() => ({ record, loaded, edit, refusals }), [record, edit])
  const changes = (part: keyof typeof fieldsOf) =>
    fieldsOf[part].filter(name => isChanged(record[name], loaded[name as keyof typeof loaded])).length
  return (
    <RecordContext value={context}>
      <Sections
        open={open}
        onOpen={setOpen}
        sections={[
          {
            id: 'main',
            title: 'Produto',
            holds: String(record.name),
            changes: changes('main'),
            faults: 0,
            content: (
              <div className="fields">
                <TextField name="name" label="Nome do produto" full />
                <SelectField
                  name="kind"
                  label="Como este item é vendido"
                  options={[
                    ['product', 'Por unidade'],
                    ['weight', 'Por peso'],
                  ]}
                />
                <TextAreaField name="notes" label="Observações" rows={3} />
              </div>
            ),
          },
          {
            id: 'price',
            title: 'Preço e estoque',
            holds: 'O que ela guarda, em uma linha',
            changes: changes('price'),
            faults: 1,
            content: (
              <div className="fields">
                <MoneyField name="price" label="Preço de venda" />
                <SwitchField name="favorite" title="Favorito no caixa" text="Facilita o acesso." />
              </div>
            ),
          },
        ]}
      />
    </RecordContext>
  )
}
