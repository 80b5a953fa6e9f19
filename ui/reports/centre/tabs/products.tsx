/*
 * Shows what sells, how each product compares with the previous period, and how stock moved.
 * Rankings, comparison rows and movements all come ready from the overview, and the code here
 * cuts, labels and formats them. The ranking and the categories are shortened for display, whereas
 * both tables receive their full lists. Cell layouts with two lines share one small component for
 * the product name and its code.
 */
import { currency } from '../../../../common/money'
import type { StudioComparedProduct, StudioOverview, StudioStockMovement } from '../../../../common/reports/studio'
import { Ranking } from '../../../dashboard/period/Ranking'
import { changeText } from '../../../dashboard/words'
import { moneyText } from '../../../shell/kit/fields/money-text'
import { BarChart } from '../../../shell/kit/figures/BarChart'
import { Head } from '../../../shell/kit/figures/Head'
import { kindColor } from '../../../shell/kit/figures/RingChart'
import type { Column } from '../../../shell/kit/lists/Table'
import { formatQuantity3 } from '../../../shell/words/formats'
import { openProductReport } from '../../products/run-product-report'
import { formatReportValue } from '../../run/values'
import type { CentrePart } from '../part'
import { Figures } from '../parts/Figures'
import { PartTable } from '../parts/PartTable'
import { codeOf } from '../parts/Sold'
import { movementsListed, previousWords } from '../words'

/**
 * Both limits cut from the front of their lists without sorting, so topProducts and
 * categoryDistribution must arrive with the biggest sellers first.
 */
const mostRanked = 10
const mostCategories = 8

/** What sells, what sells no longer, and where the stock went. */
export const products: CentrePart = {
  question: 'O que mais vendemos',
  // With no products sold, top is undefined: the amount is 0, the change is left out and the words
  // say there were no sales. The small line with the totals is shown in both cases.
  answer: ({ inventory, topProducts: [top], summary }) => ({
    amount: top?.revenue ?? 0,
    change: top && { words: top.name },
    words: top ? `${formatQuantity3(top.quantity)} unidade(s)` : 'Sem vendas no período',
    small: `de ${currency(summary.revenue)} e ${formatQuantity3(inventory.soldUnits)} unidade(s) ao todo`,
  }),
  // The rank is the position in the list plus one, so the first product gets 1. Equal revenues
  // still get different ranks.
  Work: ({ of }) => (
    <>
      <div className="centre-parts">
        <Ranking
          title="Produtos que mais venderam"
          rows={of.topProducts.slice(0, mostRanked).map((product, at) => ({
            rank: at + 1,
            name: product.name,
            detail: `${formatQuantity3(product.quantity)} un.`,
            revenue: product.revenue,
          }))}
        />
        <Categories of={of} />
      </div>
      <PartTable
        above="COMPARATIVO SKU × SKU"
        title="Atual x anterior"
        below={`${of.skuComparison.length} SKU(s) com movimento • anterior: ${previousWords(of)}`}
        columns={comparedColumns}
        rows={of.skuComparison}
      />
      <PartTable
        above="LANÇAMENTOS DO ESTOQUE"
        title="Toda entrada, saída e ajuste auditável"
        below={movementsListed(of.stockMovementSummary)}
        columns={movementColumns}
        rows={of.stockMovements}
      />
    </>
  ),
  // Two sections of the overview are renamed here: "of" is the inventory and "moved" the movement
  // summary. When fewer movements were summed than found, the note says so: 500 of 1200 reads as
  // the 500 most recent. When the numbers match, it gives the count of bulk entries instead. The
  // plus and minus signs are written as text, so entries and exits must come as positive amounts.
  Aside: ({ of: { inventory: of, stockMovementSummary: moved } }) => (
    <>
      <Head title="O estoque no período" />
      <Figures
        lines={[
          ['SKUs ativos', String(of.skuCount), `${formatQuantity3(of.unitsInStock)} unidade(s) em estoque`],
          [
            'Unidades vendidas',
            formatQuantity3(of.soldUnits),
            `${formatQuantity3(of.creditUnits)} unidade(s) saíram no fiado`,
          ],
          ['Entradas de estoque', formatQuantity3(of.purchasedUnits), `${currency(of.purchasedValue)} em compras`],
          [
            'Consumo / perda',
            `${formatQuantity3(of.consumedUnits)} un.`,
            `${currency(of.consumedCost)} consumido • ${currency(of.wasteCost)} perdido`,
          ],
          [
            'Lançamentos',
            formatQuantity3(moved.found),
            moved.movements < moved.found
              ? `somados os ${formatQuantity3(moved.movements)} mais recentes`
              : `${moved.bulkEntries} entrada(s) em massa`,
          ],
          [
            'Entrou no estoque',
            `+ ${formatQuantity3(moved.entries)}`,
            `${currency(moved.entryValue)} em custo estimado`,
          ],
          ['Saiu do estoque', `- ${formatQuantity3(moved.exits)}`, `${currency(moved.exitValue)} em custo estimado`],
        ]}
      />
    </>
  ),
  next: () => ({
    words: 'Filtrar produtos',
    // Opens the product report by its key, with the second argument as its title.
    onClick: () => openProductReport('products_sold_advanced', 'Produtos vendidos'),
  }),
}

/**
 * Colours follow the position in the list, so a category may change colour when its place changes
 * between periods.
 */
const Categories = ({ of: { categoryDistribution } }: { of: StudioOverview }) => (
  <section>
    <Head title="Categorias" below="Participação no faturamento" />
    <BarChart
      bars={categoryDistribution.slice(0, mostCategories).map(({ name, revenue }, at) => ({
        label: name,
        figure: moneyText(revenue),
        value: revenue,
        color: kindColor(at),
      }))}
    />
  </section>
)

/**
 * The name is repeated in the title attribute, so hovering shows it whole even where the column is
 * too narrow for it.
 */
const Named = ({ name, code }: { name: string; code: string }) => (
  <span className="two" title={name}>
    {name}
    <small className="quiet">{code}</small>
  </span>
)

/**
 * Compares revenue between the periods, while quantity and profit are given for the current one
 * alone.
 */
const comparedColumns: Column<StudioComparedProduct>[] = [
  { key: 'name', label: 'Produto / SKU', cell: product => <Named name={product.name} code={codeOf(product)} /> },
  { key: 'quantity', label: 'Qtd. atual', number: true, cell: product => formatQuantity3(product.current_quantity) },
  { key: 'now', label: 'Atual', number: true, cell: product => <b>{moneyText(product.current_revenue)}</b> },
  { key: 'before', label: 'Anterior', number: true, cell: product => moneyText(product.previous_revenue) },
  {
    key: 'change',
    label: 'Variação',
    number: true,
    // A change of exactly 0 is coloured as a gain, since the test looks for negative values.
    cell: ({ revenue_change_percent: change }) => (
      <span className={change < 0 ? 'loss' : 'gain'}>{changeText(change)}</span>
    ),
  },
  { key: 'profit', label: 'Lucro atual', number: true, cell: product => moneyText(product.current_profit) },
]

const movementColumns: Column<StudioStockMovement>[] = [
  {
    key: 'when',
    label: 'Data',
    // Uses the report formatter rather than the plain ISO date helper used for due dates in other
    // tabs.
    cell: ({ created_at }) => <span className="whole">{formatReportValue(created_at, 'date')}</span>,
  },
  {
    key: 'product',
    label: 'Produto',
    // The variant name takes the second line when there is one, and the product's code fills in
    // otherwise.
    cell: movement => <Named name={movement.product_name} code={movement.variant_name || codeOf(movement)} />,
  },
  {
    key: 'why',
    label: 'Origem e motivo',
    // Empty parts are filtered out before joining, so no separator is left dangling: a source
    // "Compra" with lot "A1" reads "Compra • lote A1", and without a lot just "Compra". A missing
    // reason becomes "Ajuste de estoque" in the visible text, while the hover title keeps the raw
    // value.
    cell: ({ source_label, reason, lot_code, supplier_name }) => (
      <span className="two" title={reason}>
        {[source_label, lot_code && `lote ${lot_code}`].filter(Boolean).join(' • ')}
        <small className="quiet">{[reason || 'Ajuste de estoque', supplier_name].filter(Boolean).join(' • ')}</small>
      </span>
    ),
  },
  {
    key: 'moved',
    label: 'Movimento',
    number: true,
    // The plus is added by hand above 0, because a negative quantity already brings its own minus
    // sign. So 5 reads as +5 and -2 as -2, and a quantity of 0 has no sign but takes the gain
    // colour.
    cell: ({ quantity, unit, movement_value }) => (
      <span className="two" title={currency(movement_value)}>
        <b className={quantity < 0 ? 'loss' : 'gain'}>
          {quantity > 0 && '+'}
          {formatQuantity3(quantity)} {unit}
        </b>
        <small className="quiet">{moneyText(movement_value)}</small>
      </span>
    ),
  },
  {
    key: 'stock',
    label: 'Antes → depois',
    number: true,
    // Shows the stored stock before and after the movement as recorded, without working either out
    // from the quantity.
    cell: ({ previous_stock, new_stock }) => `${formatQuantity3(previous_stock)} → ${formatQuantity3(new_stock)}`,
  },
  { key: 'who', label: 'Responsável', cell: ({ operator }) => operator || 'Sistema' },
]
