/*
 * Fills the column beside the list while no customer is chosen, with totals from the list's
 * summary and shortcuts that set its debt filter. A shortcut goes through `ask` like any other
 * filter, and the pressed one is read back from the query.
 */
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { collectionChoices } from './query'
import type { CustomerList } from './use-customer-list'

/** As long as no customer stands in the column: whom the shop asks for money or containers. */
export function NothingChosen({ list }: { list: CustomerList }) {
  // Undefined until a result is there: the figures show a dash and the shortcuts no count, while a
  // real 0 is shown as 0.
  const summary = list.found?.summary
  const hint = 'O cliente escolhido aparece aqui, com o que deve e o próximo passo.'
  // Only a loaded, empty list ends here; rows still undefined get the full column.
  if (list.rows?.length === 0)
    return (
      <section className="aside" aria-label="Cliente escolhido">
        <p className="empty quiet">{hint}</p>
      </section>
    )
  // Pressing the shortcut already in force asks nothing again.
  return (
    <section className="aside" aria-label="Cliente escolhido">
      <Head
        above="CRM E RELACIONAMENTO"
        title="Clientes completos"
        below="WhatsApp, compras, crediário, endereço, observações e histórico em uma única tela."
      />
      <dl className="bill">
        <Line name="Compras registradas">{summary?.purchase_count ?? '—'}</Line>
        <Line name="Com WhatsApp">{summary?.contact_count ?? '—'}</Line>
      </dl>
      <fieldset className="menu" aria-label="Filtros de cobrança">
        {collectionChoices.map(([debt, title, count]) => (
          <MenuEntry
            key={debt}
            aria-pressed={list.query.debt === debt}
            tag={summary && `${summary[count]} cliente(s)`}
            onClick={() => list.query.debt !== debt && list.ask({ debt })}
          >
            {title}
          </MenuEntry>
        ))}
      </fieldset>
      <p className="quiet">{hint}</p>
    </section>
  )
}
