/*
 * Lets the user set filters, order and page size of the customer list from a popup. Filters reads
 * its values from the list's query and sends each choice straight to `ask`, so the list changes
 * behind the open panel. The range of days is the exception: Days keeps what is typed in its own
 * form and passes it on only when submitted and accepted.
 */
import { type FormEvent, useState } from 'react'
import { textOf } from '../../../common/fields'
import { purchaseDays } from '../../../common/people/purchase-days'
import type { CustomerDebtFilter } from '../../../main/customers/list/types'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { PopupPanel } from '../../shell/kit/choices/PopupPanel'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { ChoiceField, Options } from '../../shell/kit/fields/ChoiceField'
import { Field } from '../../shell/kit/fields/Field'
import { Head } from '../../shell/kit/figures/Head'
import { PageSizeField } from '../../shell/kit/lists/PageSizeField'
import { debtChoices, type ListQuery, segmentChoices, sortChoices, statusChoices } from './query'
import type { CustomerList } from './use-customer-list'

/**
 * Segmented takes objects where the choices are pairs; they never change, so they are converted
 * once, outside the component.
 */
const segments = segmentChoices.map(([value, label]) => ({ value, label }))

/** All that the list can be asked for, behind one button. The list follows while it is open. */
export function FilterPanel({ list }: { list: CustomerList }) {
  // Only whether the popup is open is kept here; the filters live in the list's query and outlast
  // its closing.
  const [open, setOpen] = useState(false)
  return (
    <PopupPanel label="Filtros" name="Filtros de clientes" className="customer-filters" open={open} onOpen={setOpen}>
      <Filters list={list} />
    </PopupPanel>
  )
}

/**
 * Each control sends just its own field. A debt choice is either a group with choices of its own
 * or a single pair, told apart by the key `group`, which a pair doesn't have. Days exists only
 * while the segment is 'custom', so leaving that segment drops unsent text and any error.
 */
function Filters({ list: { query, ask } }: { list: CustomerList }) {
  return (
    <>
      <div className="fields">
        <ChoiceField label="Status" value={query.status} choices={statusChoices} onChange={status => ask({ status })} />
        <Field label="Dívida">
          <select
            className="input"
            value={query.debt}
            onChange={event => ask({ debt: event.target.value as CustomerDebtFilter })}
          >
            {debtChoices.map(choice =>
              'group' in choice ? (
                <optgroup key={choice.group} label={choice.group}>
                  <Options of={choice.choices} />
                </optgroup>
              ) : (
                <Options key={choice[0]} of={[choice]} />
              ),
            )}
          </select>
        </Field>
        <ChoiceField
          label="Ordenar clientes"
          value={query.sort}
          choices={sortChoices}
          onChange={sort => ask({ sort })}
        />
        <PageSizeField value={query.pageSize} onChange={pageSize => ask({ pageSize })} />
      </div>
      <Head title="Última compra" below="Dias sem comprar · pedidos cancelados não contam" />
      <Segmented
        label="Filtros de última compra"
        choices={segments}
        value={query.segment}
        onChange={segment => ask({ segment })}
      />
      {query.segment === 'custom' && <Days query={query} ask={ask} />}
      {query.segment === 'due' && (
        <small className="quiet">
          Respeita o prazo de cada cliente do módulo Entregas (padrão: 30 dias). Clientes com entrega em andamento ficam
          fora do alerta.
        </small>
      )}
    </>
  )
}

/** Both ends together: one alone would ask for nobody's list in between. */
function Days({ query, ask }: { query: ListQuery; ask(change: Partial<ListQuery>): void }) {
  const [error, setError] = useState('')
  function apply(event: FormEvent<HTMLFormElement>) {
    // Otherwise the browser would submit the form itself and load the page anew.
    event.preventDefault()
    // The inputs are uncontrolled: `defaultValue` only fills them at first, and what was typed is
    // read from the form here.
    const typed = new FormData(event.currentTarget)
    const [minDays, maxDays] = [textOf(typed.get('minDays')), textOf(typed.get('maxDays'))]
    try {
      // Called only because it throws on a range it refuses; its result is not used.
      purchaseDays(minDays, maxDays)
    } catch (refusal) {
      // The query stays as it was, and the typed text remains in the inputs to be corrected.
      return setError(errorMessage(refusal))
    }
    setError('')
    // Both go in one call, as text.
    ask({ minDays, maxDays })
  }
  // Without `as const`, `inputMode` would widen to a plain string, which the input's props don't
  // accept.
  const days = { inputMode: 'numeric', className: 'input', autoComplete: 'off' } as const
  return (
    <form className="days-apart" onSubmit={apply}>
      <Field label="Há pelo menos">
        <input {...days} name="minDays" placeholder="0" defaultValue={query.minDays} />
      </Field>
      <Field label="Até quantos dias">
        <input {...days} name="maxDays" placeholder="Sem limite" defaultValue={query.maxDays} />
      </Field>
      <Button type="submit">Aplicar período</Button>
      {error && (
        <small className="loss" role="alert">
          {error}
        </small>
      )}
    </form>
  )
}
