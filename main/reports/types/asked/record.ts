/*
 * Answers questions about one supplier or one product. Both paths first turn the id in the request
 * into a stored record, so a bad id or a deleted record stops the question before any sale is
 * read. A supplier's answer lists its active products with the figures that soldGoods gathers. A
 * product's answer reads its own sale lines, condenses them into a single SoldGoods entry for the
 * same table, and adds the lines and the stock adjustments as two sections below it.
 */
import { numberOf } from '../../../../common/fields'
import { roundCurrency } from '../../../../common/money'
import type { ReportResult, ReportSection } from '../../../../common/reports/result'
import { statement } from '../../../database/statements'
import { businessInstants, businessTime } from '../../../frame/clock'
import { state } from '../../../frame/state'
import { quantity, sumOf } from '../figures'
import { salesRows } from '../net-sales'
import { goodsColumns, goodsOf, goodsWhere, quantitiesFilter } from './goods'
import { answerOf, askedSales, hoursFilter, newestFirst, type Question } from './question'
import { type SoldGoods, soldGoods } from './sold-goods'

/** The product or the supplier that a question is about. */
function chosenRecord({ request }: Question, table: 'products' | 'suppliers'): { id: number; name: string } {
  const id = numberOf(request.entityId)
  // Only positive whole numbers reach the database: 0, -3, 2.5 and NaN all end here with a request
  // to select a record.
  if (!Number.isSafeInteger(id) || id <= 0) throw new Error('Selecione o cadastro antes de consultar.')
  // A table name cannot be a bound parameter, so it is put into the text; its type allows just two
  // literals, and the id stays bound. A deleted_at of NULL and one of '' both mean "not deleted".
  // Whether the record is active is not asked, which is why a product out of sale is still found.
  const record = statement<{ id: number; name: string }>(
    state.db,
    `SELECT id, name FROM ${table} WHERE id = ? AND COALESCE(deleted_at, '') = ''`,
  ).get(id)
  if (!record) throw new Error('Cadastro não encontrado. Atualize a seleção.')
  return record
}

/** What a supplier delivers, and how it sells. */
export function supplierAsked(question: Question): ReportResult {
  const { id, name } = chosenRecord(question, 'suppliers')
  return answerOf({
    columns: goodsColumns,
    rows: goodsOf(goodsWhere('active = 1 AND supplier_id = @id', { id }), soldGoods(question)),
    selectedFilters: [...hoursFilter(question), { label: 'Fornecedor', value: name }, quantitiesFilter],
  })
}

/** All about one product, also one that is no longer sold. */
export function productAsked(question: Question): ReportResult {
  const { id, name } = chosenRecord(question, 'products')
  // These come newest first, and last_sale below relies on that by taking the first line.
  const lines = linesOf(question, id)
  // The same shape that soldGoods makes for many products. Lines of sales 7, 7 and 9 give a
  // sales_count of 2, because the set keeps each sale id once. Without lines the sums and the
  // count are 0 and last_sale is null.
  const sold: SoldGoods = {
    quantity: quantity(sumOf(lines, 'quantity')),
    revenue: roundCurrency(sumOf(lines, 'total')),
    sales_count: new Set(lines.map(({ sale_id }) => sale_id)).size,
    last_sale: lines[0]?.created_at ?? null,
  }
  return answerOf({
    columns: goodsColumns,
    rows: goodsOf([id], new Map([[id, sold]])),
    sections: [
      {
        title: 'Vendas do produto',
        description: 'Vendas reconhecidas no período e horário selecionados. Exclui vendas canceladas.',
        columns: [
          { key: 'number', label: 'Venda' },
          { key: 'created_at', label: 'Data e hora', type: 'date' },
          { key: 'customer_name', label: 'Cliente' },
          { key: 'operator_name', label: 'Operador' },
          { key: 'quantity', label: 'Quantidade', type: 'number' },
          { key: 'total', label: 'Total dos itens', type: 'money' },
        ],
        rows: lines,
      },
      adjustmentsOf(question, id),
    ],
    selectedFilters: [...hoursFilter(question), { label: 'Produto', value: name }, quantitiesFilter],
  })
}

/**
 * Names what the code here reads or sorts by; the query also selects the sale's number, customer
 * and operator, which go to the section's rows untouched.
 */
type Line = { id: number; sale_id: number; created_at: string; quantity: number; total: number }

function linesOf(question: Question, product: number): Line[] {
  // Both tables have an id, so the sale's needs the alias sale_id; without it the two would share
  // one name in the row.
  const columns = 'i.id, s.id AS sale_id, s.number, s.created_at, s.customer_name, s.operator_name, i.quantity, i.total'
  return salesRows<Line>(question.scope, askedSales(question, { columns, lines: [product] })).sort(newestFirst)
}

/** Each line sold notes what it took, too. */
const ofSale = "a.sync_eligible = 0 AND a.reason LIKE 'Venda %'"

type Adjustment = { created_at: string }

/**
 * Reads the product's adjustments in a half-open span of instants, from included and until
 * excluded, so that adjoining periods never share one. Entries matching ofSale are left out
 * because the sales have their own section. The LEFT JOIN keeps an adjustment whose user is not
 * found, with a null operator.
 */
function adjustmentsOf({ scope, hours }: Question, product: number): ReportSection {
  const adjustments = statement<Adjustment>(
    state.db,
    `SELECT a.created_at, a.quantity, a.previous_stock, a.new_stock, a.reason, u.name AS operator
     FROM stock_adjustments a LEFT JOIN users u ON u.id = a.user_id
     WHERE a.product_id = @product AND a.created_at >= @from AND a.created_at < @until AND NOT (${ofSale})
     ORDER BY a.created_at DESC, a.id DESC`,
  ).all({ product, ...businessInstants(scope.start, scope.end) })
  // The hours are compared after the query because created_at has to become business time first.
  // Cut to five characters, times compare correctly as text, and both ends belong to the range:
  // with 08:00 to 12:00, 12:00:59 becomes 12:00 and stays. Without hours, time is empty and the
  // row is kept.
  const within = ({ created_at }: Adjustment) => {
    const time = hours && businessTime(created_at).slice(0, 5)
    return !time || (time >= hours.hourFrom && time <= hours.hourTo)
  }
  return {
    title: 'Ajustes de estoque registrados',
    description:
      'Entradas, saídas e correções gravadas como ajustes nesta base, de todos os operadores. Vendas aparecem na seção própria. Este histórico não reconstrói um balanço completo de estoque passado.',
    columns: [
      { key: 'created_at', label: 'Data e hora', type: 'date' },
      { key: 'quantity', label: 'Alteração', type: 'number' },
      { key: 'previous_stock', label: 'Antes', type: 'number' },
      { key: 'new_stock', label: 'Depois', type: 'number' },
      { key: 'reason', label: 'Motivo' },
      { key: 'operator', label: 'Responsável' },
    ],
    rows: adjustments.filter(within),
  }
}
