import { MenuEntry } from '../../../shell/kit/choices/MenuEntry'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { Head } from '../../../shell/kit/figures/Head'
import { formatQuantity3 } from '../../../shell/words/formats'
import type { ConsumptionList } from '../list/use-consumptions'

const periods = [
  ['today', 'Hoje'],
  ['week', 'Semana'],
  ['month', 'Mês'],
] as const

/** As long as nothing is chosen: what the shop's own use costs it. A press lists that period. */
export function ConsumptionOverview({ list: { totals, query, ask } }: { list: ConsumptionList }) {
  return (
    <section className="aside" aria-label="Resumo do consumo interno">
      <Head
        above="ESTOQUE • PESSOAS • CONTROLE ADMINISTRATIVO"
        title="Consumo interno"
        below="Registre produtos consumidos por funcionários, clientes ou pessoas avulsas, com baixa de estoque e autorização por PIN."
      />
      <fieldset className="menu" aria-label="Consumo por período">
        {periods.map(([period, name]) => {
          const { dateFrom = '', dateTo = '', count = 0, quantity = 0, cost } = totals?.[period] ?? {}
          return (
            <MenuEntry
              key={period}
              disabled={!totals}
              aria-pressed={query.dateFrom === dateFrom && query.dateTo === dateTo}
              small={`${count} lançamento(s) • ${formatQuantity3(quantity)} item(ns)`}
              amount={moneyText(cost)}
              onClick={() => ask({ dateFrom, dateTo })}
            >
              {name}
            </MenuEntry>
          )
        })}
      </fieldset>
    </section>
  )
}
