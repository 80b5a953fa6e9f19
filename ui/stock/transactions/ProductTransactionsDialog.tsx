import '../../shell/kit/record/record.css'
import '../../../assets/styles/office.css'
import './transactions.css'
import { useState } from 'react'
import { type Fields, idOf, textOf } from '../../../common/fields'
import type { ResultOf } from '../../../main/program/channels'
import { ProductPhoto } from '../../catalog/products/ProductPhoto'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { Table } from '../../shell/kit/lists/Table'
import { Notice } from '../../shell/kit/notices/Notice'
import { useRequest } from '../../shell/request'
import { todayLocal } from '../../shell/words/dates'
import { formatQuantity3 } from '../../shell/words/formats'
import { columnsOf, kinds } from './columns'
import { quickPeriods } from './periods'

const pageSize = 25
const everything = { dateFrom: '', dateTo: '', cash: '', kind: '', page: 1 }

/** All that ever moved a product, on every computer of the company, and what was earned with it. */
export function ProductTransactionsDialog({ product, onClose }: { product: Fields; onClose(): void }) {
  const [filter, setFilter] = useState(everything)
  const { data, error, busy, reload } = useRequest('products:transactions', {
    productId: idOf(product.id),
    pageSize,
    ...filter,
  })
  const ask = (change: Partial<typeof everything>) => setFilter(now => ({ ...now, page: 1, ...change }))
  const name = textOf(product.name) || 'Produto'
  const unit = textOf(product.unit) || 'UN'
  return (
    <Modal
      title={`Transações • ${name}`}
      extraWide
      topLayer
      className="side wide desk transactions"
      onClose={onClose}
      footer={
        <>
          <p className="quiet">
            {busy
              ? 'Consolidando vendas, custos e estoque…'
              : 'Consolidado do Host, outros caixas e Android • cancelamentos aparecem no histórico e não entram nos totais'}
          </p>
          <NextStep onClick={onClose}>Concluir</NextStep>
        </>
      }
    >
      <section className="work listing" aria-label="Transações">
        <div className="tools">
          <fieldset className="tabs" aria-label="Período rápido">
            {quickPeriods(todayLocal()).map(({ label, ...period }) => (
              <button
                key={label}
                type="button"
                aria-pressed={filter.dateFrom === period.dateFrom && filter.dateTo === period.dateTo}
                onClick={() => ask(period)}
              >
                {label}
              </button>
            ))}
          </fieldset>
          <Button look="ghost" disabled={busy} onClick={reload}>
            Atualizar
          </Button>
        </div>
        <Filters filter={filter} options={data?.cashOptions ?? []} onChange={ask} />
        <Notice type="error">{error}</Notice>
        <Notice type="warning">{data?.cloudWarning && `Sincronização dos outros caixas: ${data.cloudWarning}`}</Notice>
        <div className="rows" aria-busy={busy || undefined}>
          <Table
            columns={columnsOf(unit)}
            rows={data?.rows ?? (error ? [] : undefined)}
            rowKey={row => `${row.kind} ${row.event_id}`}
            empty={<EmptyState title="Nenhuma transação neste filtro" text="Escolha outro período, tipo ou caixa." />}
          />
        </div>
        <footer className="foot">
          <Pagination
            page={data?.page ?? 1}
            pages={data?.pages ?? 1}
            total={data?.total ?? 0}
            pageSize={pageSize}
            loading={busy}
            onPage={page => ask({ page })}
          />
        </footer>
      </section>
      <section className="aside" aria-label="Resultado do período">
        <div className="portrait">
          <ProductPhoto product={product} />
          <Head
            above="VISÃO FINANCEIRA E OPERACIONAL • HOST"
            title={name}
            below={[
              `Cód. ${textOf(product.sku) || textOf(product.id)}`,
              textOf(product.barcode) && `Barras ${textOf(product.barcode)}`,
              `Estoque ${formatQuantity3(product.stock)} ${unit}`,
            ]
              .filter(Boolean)
              .join(' • ')}
          />
        </div>
        {data && <Result of={data.summary} unit={unit} />}
      </section>
    </Modal>
  )
}

type Transactions = ResultOf<'products:transactions'>

function Filters({
  filter,
  options,
  onChange,
}: {
  filter: typeof everything
  options: Transactions['cashOptions']
  onChange(change: Partial<typeof everything>): void
}) {
  return (
    <search className="tools">
      <label className="input">
        De
        <input type="date" value={filter.dateFrom} onChange={event => onChange({ dateFrom: event.target.value })} />
      </label>
      <label className="input">
        Até
        <input type="date" value={filter.dateTo} onChange={event => onChange({ dateTo: event.target.value })} />
      </label>
      <select
        className="input"
        aria-label="Caixa / dispositivo"
        value={filter.cash}
        onChange={event => onChange({ cash: event.target.value })}
      >
        <option value="">Todos os caixas</option>
        {options.map(({ value, label, sales }) => (
          <option key={value} value={value}>
            {label} ({sales})
          </option>
        ))}
      </select>
      <select
        className="input"
        aria-label="Tipo de transação"
        value={filter.kind}
        onChange={event => onChange({ kind: event.target.value })}
      >
        <option value="">Todas as transações</option>
        {Object.entries(kinds).map(([kind, label]) => (
          <option key={kind} value={kind}>
            {label}
          </option>
        ))}
      </select>
    </search>
  )
}

function Result({ of, unit }: { of: Transactions['summary']; unit: string }) {
  const margin = of.margin_percent.toLocaleString('pt-BR', { maximumFractionDigits: 1 })
  return (
    <dl className="bill">
      <Line name="VENDAS CONCLUÍDAS" hint={`${formatQuantity3(of.quantity)} ${unit} vendidos`} strong>
        {of.sale_count}
      </Line>
      <Line name="FATURAMENTO BRUTO" hint="Antes de descontos" strong>
        {moneyText(of.gross_revenue)}
      </Line>
      <Line name="RECEITA DA VENDA" hint={`Descontos ${moneyText(of.discounts)}`} strong>
        {moneyText(of.revenue)}
      </Line>
      <Line name="CUSTO DOS PRODUTOS" hint={`Média vendida ${moneyText(of.average_unit_price)}`} strong>
        {moneyText(of.cost)}
      </Line>
      <Line name="LUCRO LÍQUIDO ESTIMADO" hint={`Margem ${margin}% • taxas ${moneyText(of.fees)}`} strong>
        <span className={of.profit < 0 ? 'loss' : 'gain'}>{moneyText(of.profit)}</span>
      </Line>
    </dl>
  )
}
