/*
 * Draws one table for each supplier group, with quantity and cost as fields inside the rows.
 * Focusing a figure chooses its row, and a typed figure goes to list.change with just the field it
 * belongs to. The tables share one wrapper, which listens for scanner codes and for the keys that
 * move the focus, so moving down can cross from one supplier to the next.
 */
import type { KeyboardEvent } from 'react'
import type { PurchaseListGroup, PurchaseListRow } from '../../../main/stock/purchase-list/types'
import { MoneyInput } from '../../shell/kit/fields/MoneyInput'
import { moneyText } from '../../shell/kit/fields/money-text'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { useScans } from '../../shell/scanner/use-scans'
import { useFigure } from './use-figure'
import type { PurchaseList } from './use-purchase-list'
import { amountOf, badgeOf, countText } from './view'

/** What to buy, supplier by supplier. How much and at what cost is typed right there. */
export function ListTable({
  list,
  locked,
  onReceive,
  onCode,
}: {
  list: PurchaseList
  /** Only to be read here. */
  locked: boolean
  onReceive(item: PurchaseListRow): void
  /** Read while one of its lines has the focus. */
  onCode(code: string): void
}) {
  const { shown, chosen, marked } = list
  const scans = useScans(onCode)
  // Built once from the marked rows of all suppliers and given to each table, so the tables share
  // one selection.
  const ticked = new Set(marked.map(({ list_id }) => list_id))
  // Before the first data arrives, the single undefined part draws one table without a group or
  // rows. The key handler sits on the capture phase, ahead of the handlers inside the tables.
  return (
    <div ref={scans} className="rows fixed" aria-busy={list.loading || undefined} onKeyDownCapture={goAlong}>
      {(list.data ? shown : [undefined]).map(part => (
        <Table
          key={part?.group.supplier_id ?? 'none'}
          columns={columnsOf(part?.group, list, locked)}
          rows={part?.items}
          rowKey={item => item.list_id}
          rowName={item => item.name}
          allName={`Selecionar os itens de ${part?.group.supplier_name}`}
          current={chosen?.list_id}
          onRest={item => list.choose(item.list_id)}
          onOpen={onReceive}
          selected={ticked}
          onSelect={ids => list.mark(ids as Set<number>)}
        />
      ))}
    </div>
  )
}

/**
 * The group's name and item count serve as the heading of the first column, so each table names
 * its supplier without an extra row. Without a group that label is undefined.
 */
const columnsOf = (
  group: PurchaseListGroup | undefined,
  list: PurchaseList,
  locked: boolean,
): Column<PurchaseListRow>[] => [
  {
    key: 'name',
    label: group && (
      <>
        <b>{group.supplier_name}</b> <span>{countText(group.items)}</span>
      </>
    ),
    like: 'Um produto com o seu nome',
    cell: item => <Goods item={item} />,
  },
  { key: 'quantity', label: 'Planejado', number: true, cell: item => <Quantity {...{ item, list, locked }} /> },
  { key: 'cost', label: 'Custo unit.', number: true, cell: item => <Cost {...{ item, list, locked }} /> },
  { key: 'total', label: 'Total', number: true, cell: item => <b>{moneyText(item.estimated_cost)}</b> },
]

/**
 * Stock of 0 or below gets the 'loss' class. The pending quantity is added just when part has been
 * received, as until then the planned figure tells enough.
 */
const Goods = ({ item }: { item: PurchaseListRow }) => (
  <span className="two">
    <span title={item.name}>{item.name}</span>
    <small className="quiet">
      <span className={item.stock > 0 ? undefined : 'loss'}>Atual: {amountOf(item.stock, item)}</span>
      {item.received_quantity > 0 && ` · Pendente: ${amountOf(item.pending_quantity, item)}`}
      {item.requires_variant && ' · Escolha o tamanho/cor em Comprei'}
      {item.source === 'automatic_custom' && ` · ${badgeOf(item)}`}
    </small>
  </span>
)

type CellProps = { item: PurchaseListRow; list: PurchaseList; locked: boolean }

function Quantity({ item, list, locked }: CellProps) {
  // Locked fields are read-only rather than disabled, so they can still take the focus, choose
  // their row and be passed through with the arrow keys.
  const figure = useFigure(item.suggested_quantity, quantity => list.change(item, { quantity }))
  return (
    <NumberInput
      {...figure}
      ariaLabel={`Quantidade de ${item.name}`}
      decimals={6}
      readOnly={locked}
      onFocus={() => list.choose(item.list_id)}
    />
  )
}

function Cost({ item, list, locked }: CellProps) {
  // A unit_cost of 0 or null shows item.cost instead; with 0 and 12.5 the field starts from 12.5.
  const figure = useFigure(item.unit_cost || item.cost, unitCost => list.change(item, { unitCost }))
  return (
    <MoneyInput
      {...figure}
      ariaLabel={`Custo de ${item.name}`}
      decimals={4}
      readOnly={locked}
      onFocus={() => list.choose(item.list_id)}
    />
  )
}

/** The arrow keys go from line to line and from figure to figure, also to the next supplier's. Enter goes down, too. */
function goAlong(event: KeyboardEvent<HTMLElement>): void {
  const { target, key, ctrlKey } = event
  // The figures are told from other inputs, such as a row's checkbox, by inputMode 'decimal'. A
  // field without it would drop out of this navigation.
  const isField = target instanceof HTMLInputElement && target.inputMode === 'decimal'
  // Enter counts as a step down just inside a figure and without Ctrl: on a row it is left to the
  // table, and Ctrl+Enter belongs to the main button.
  const step = { ArrowDown: 1, ArrowUp: -1, ...(isField && !ctrlKey && { Enter: 1 }) }[key]
  const row = (target as Element).closest('tbody > tr')
  if (!step || !row || !(isField || target === row)) return
  // Collected from the wrapper in document order, which puts the first row of the next supplier
  // right after the last row of this one.
  const rows = [...event.currentTarget.querySelectorAll<HTMLElement>('tbody > tr')]
  const next = rows[rows.indexOf(row as HTMLElement) + step]
  const cell = isField && target.closest('td')
  // From a figure the focus goes to the input in the same column: cellIndex 3 in one row leads to
  // children[3] of the next. From a row it goes to the row itself.
  const to = cell ? next?.children[cell.cellIndex]?.querySelector<HTMLElement>('input') : next
  // Above the first row the index is -1 and below the last it is past the end. Both give
  // undefined, and the key keeps its normal effect.
  if (!to) return
  event.preventDefault()
  event.stopPropagation()
  to.focus()
}
