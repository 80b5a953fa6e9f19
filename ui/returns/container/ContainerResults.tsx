/*
 * Draws what hangs under the container search: a status line, the products found, an error with
 * its retry, and a button for the next page. It keeps no search state of its own; that comes in
 * through `found`, and a pressed row goes out through `onPick`. When a finished search has no
 * rows, it offers to register the searched name as a product, which then leaves by the same
 * `onPick`.
 */
import { useState } from 'react'
import { type Fields, idOf, textOf } from '../../../common/fields'
import { Button } from '../../shell/kit/buttons/Button'
import { Field } from '../../shell/kit/fields/Field'
import { MoneyInput, type TypedAmount } from '../../shell/kit/fields/MoneyInput'
import { useAction } from '../../shell/request'
import { formatQuantity3 } from '../../shell/words/formats'
import type { Candidates } from './use-candidates'

/** What hangs under the field while somebody searches. */
export function ContainerResults({
  id,
  found,
  onPick,
}: {
  id: string
  found: Candidates
  onPick(container: Fields): void
}) {
  // A failed page leaves the rows before it in place, but `more` stays blocked until `again`
  // clears the error.
  const { rows, total, page, pages, busy, error, more, again, search } = found
  // If the outer div let a press on its plain text through, the input would lose the focus to
  // nothing, and the field around it closes the list on that.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: a press between the buttons leaves the focus where it is.
    <div className="popup lookup-list" onMouseDown={event => event.preventDefault()}>
      <small className="quiet" role="status">
        {busy
          ? 'Buscando produtos…'
          : error
            ? 'Busca indisponível'
            : `${total} produto(s) encontrado(s) • ${rows.length} exibido(s)`}
      </small>
      <div
        id={id}
        role="listbox"
        aria-label="Produtos para vincular como vasilhame"
        aria-busy={busy || undefined}
        className="menu"
      >
        {rows.map(row => (
          <button key={idOf(row.id)} type="button" role="option" aria-selected={false} onClick={() => onPick(row)}>
            <span className="two">
              {textOf(row.name)}
              <small className="quiet">
                {[`Cód. ${row.id}`, textOf(row.sku), textOf(row.barcode)].filter(Boolean).join(' • ')}
              </small>
            </span>
            <span className="amount">
              {formatQuantity3(row.stock)} {textOf(row.unit) || 'UN'}
            </span>
          </button>
        ))}
      </div>
      {error && (
        <div role="alert">
          <p>{error}</p>
          <Button onClick={again}>Tentar novamente</Button>
        </div>
      )}
      {!busy && !error && !rows.length && (
        <>
          <p>Nenhum produto encontrado. Tente outro nome ou código.</p>
          <NewContainer name={search.trim()} onPick={onPick} />
        </>
      )}
      {page < pages && (
        <Button look="ghost" disabled={busy || error !== ''} onClick={more}>
          {busy ? 'Carregando…' : 'Mostrar mais produtos'}
        </Button>
      )}
    </div>
  )
}

/** Whoever registers the first full cylinder has no empty one yet, and would have to give up what was typed of it. */
function NewContainer({ name, onPick }: { name: string; onPick(container: Fields): void }) {
  const [price, setPrice] = useState<TypedAmount>(null)
  // The product from the answer is picked, not the typed data, because the link is made by its id.
  const register = useAction('products:save', ({ product }) => onPick(product))
  // A code names nothing.
  if (!/\p{L}.*\p{L}/u.test(name)) return null
  // A price left empty is saved as 0. The name has two letters or more by now: `Gás 13` gets this
  // form, while `P13` and `7891` do not.
  const store = () => register({ data: { name, price: price ?? 0 } })
  // The list around this form cancels each press that reaches it. Stopped here, a press keeps its
  // default and can focus the price field.
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: here a press may take the focus from the search.
    <div className="new-container" onMouseDown={event => event.stopPropagation()}>
      <Field label={`Cadastrar “${name}”: quanto custa ao cliente?`} error={register.error}>
        <MoneyInput
          value={price}
          onValueChange={setPrice}
          onKeyDown={event => {
            // Plain Enter registers the product and must not submit a form around it. Ctrl+Enter
            // is left to whoever listens further out.
            if (event.key !== 'Enter' || event.ctrlKey) return
            event.preventDefault()
            store()
          }}
        />
      </Field>
      <Button onClick={store}>Cadastrar</Button>
    </div>
  )
}
