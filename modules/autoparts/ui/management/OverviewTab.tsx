/*
 * Draws counters, a list of what to buy and a bar chart of sales by vehicle, all from the one
 * `useOverview`, whose `load` is behind the refresh button. There are two ways onward:
 * `openPartsTab` sets the shared tab state of the parts page, while `navigate` goes to another
 * route.
 */
import { Link2, RefreshCw } from 'lucide-react'
import { useNavigate } from 'react-router'
import { Button } from '../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../ui/shell/kit/buttons/IconButton'
import { moneyText } from '../../../../ui/shell/kit/fields/money-text'
import { BarChart } from '../../../../ui/shell/kit/figures/BarChart'
import { Head } from '../../../../ui/shell/kit/figures/Head'
import { Table } from '../../../../ui/shell/kit/lists/Table'
import { OpenTill } from '../../../../ui/shell/layout/OpenTill'
import { openPartsTab, type PartsTab } from './page'
import { viewColumns } from './reports/views'
import { type Counter, useOverview } from './use-overview'

/**
 * Ties a number of the summary to the tab that a click on it opens. Two rows lead to 'fitments',
 * so the counter's name, not the tab, has to be the React key.
 */
const counters: readonly [Counter, name: string, hint: string, tab: PartsTab][] = [
  ['vehicles', 'Veículos no catálogo', 'Abrir catálogo', 'vehicles'],
  ['linked_products', 'Peças com aplicação', 'Ver aplicações', 'fitments'],
  ['unlinked_products', 'Peças para vincular', 'Vincular aplicações', 'fitments'],
  ['low_stock', 'Itens para comprar', 'Ver estoque e custos', 'reports'],
]

/** How far the shop's catalog has come, what must be bought, and for which cars it sells. */
export function OverviewTab() {
  // "Not answered yet" and "nothing there" are kept apart. Without a summary the counters show 0,
  // yet FirstSteps waits for a real 0 in `linked_products`, so a shop with links does not see it
  // while loading. In the same way the words for no sales need an empty `sold`, not an undefined
  // one. `toBuy` must be a list from the start, as its length is read without a check.
  const { summary, toBuy, sold, busy, load } = useOverview()
  const navigate = useNavigate()
  // The table takes the `stock` columns that the reports use, so a change to them shows in both.
  // In the chart the revenue is both the printed figure and the bar's value, with the number of
  // sales only as detail. A year of 0 falls out of the label: Fiat, Uno, 0 reads "Fiat Uno".
  return (
    <main className="split">
      <div className="work">
        <Head title="Venda a peça certa para o veículo certo">
          <Button data-extra icon={Link2} onClick={() => openPartsTab('fitments')}>
            Vincular aplicações
          </Button>
        </Head>
        <div className="figures">
          {counters.map(([key, name, hint, tab]) => (
            <button key={key} type="button" onClick={() => openPartsTab(tab)}>
              {name}
              <b>{(summary?.[key] ?? 0).toLocaleString('pt-BR')}</b>
              <small>{hint}</small>
            </button>
          ))}
        </div>
        {summary?.linked_products === 0 && <FirstSteps />}
        {toBuy.length > 0 && (
          <section>
            <Head title="Itens para comprar">
              <Button data-extra onClick={() => navigate('/reposicao')}>
                Abrir lista de compras
              </Button>
            </Head>
            <div className="rows parts-to-buy">
              <Table columns={viewColumns.stock} rows={toBuy} rowKey={({ place }) => place} />
            </div>
          </section>
        )}
      </div>
      <section className="aside" aria-label="Vendas por veículo">
        <Head title="Vendas por veículo">
          <IconButton icon={RefreshCw} label="Atualizar dados" busy={busy} onClick={load} />
        </Head>
        {sold?.length === 0 && <p className="quiet">Nenhuma venda com veículo ainda.</p>}
        <BarChart
          bars={(sold ?? []).map(({ make, model, year, sales_count, revenue }) => ({
            label: [make, model, year || ''].filter(Boolean).join(' '),
            detail: sales_count,
            figure: moneyText(revenue),
            value: revenue,
          }))}
        />
      </section>
      <OpenTill />
    </main>
  )
}

/**
 * The titles serve as React keys and must differ from each other.
 */
const steps = [
  ['Escolha o veículo', 'Carro, moto ou caminhão, montadora, modelo e ano.'],
  ['Encontre as peças', 'Compatíveis, similares, código OEM ou referência.'],
  ['Venda normalmente', 'Caixa, fiscal, estoque e operador continuam integrados.'],
]

/** For a shop that has linked nothing yet. */
const FirstSteps = () => (
  <section>
    <Head title="Do veículo ao cupom em três passos" />
    <ol className="parts-steps">
      {steps.map(([title, text]) => (
        <li key={title}>
          <span className="two">
            <b>{title}</b>
            <small>{text}</small>
          </span>
        </li>
      ))}
    </ol>
  </section>
)
