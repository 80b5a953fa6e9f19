/*
 * Lays out what the open cash session has brought: balances first, then the drawer and the profit
 * side by side, then the receipts by method and the movements. The amounts come ready from the
 * summary; signs, fallbacks for missing values and wording are what is added here. The two column
 * lists turn payments and movements into table rows. New figures come only through the caller,
 * which the refresh button asks by onRefresh.
 */
import { RefreshCw } from 'lucide-react'
import { useNavigate } from 'react-router'
import { currency } from '../../../common/money'
import { paidAsMade } from '../../../common/reports/holds'
import type { CashMovement, CashSessionSummary, MovementMethod, PaymentGroup } from '../../../common/selling/cash'
import { Button } from '../../shell/kit/buttons/Button'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Figure } from '../../shell/kit/figures/Figure'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { useScreenOpen } from '../../shell/layout/shell'
import { formatDateTimeShort } from '../../shell/words/dates'
import { cashMovementReasonLabel } from '../../shell/words/sale/cash-labels'
import { movementMethodLabel, movementParty } from '../session/MovementLines'

/**
 * Writes a deduction. Math.abs drops a sign that the amount may already carry, so 12.5 and -12.5
 * read alike, with one minus in front. Zero gets the minus too.
 */
const less = (amount: number) => `- ${moneyText(Math.abs(amount))}`

/** Everything that the open session has brought so far, for those who may see it. */
export function RegisterFigures({ of: figures, onRefresh }: { of: CashSessionSummary; onRefresh(): void }) {
  const { methodBalances: balances } = figures
  // A method from which nothing was withdrawn may have no entry; it counts as 0, so the hints
  // still show an amount.
  const withdrawn = (method: MovementMethod) => figures.withdrawalsByMethod[method]?.total ?? 0
  // Each row holds a key, the caption for the figures at the top and the name for those further
  // down, so both places show the same methods in the same order. The key must exist in the
  // summary and in methodBalances alike, since it indexes both; 'as const' keeps it a literal so
  // that the compiler checks this. Cash is not among them because its figures are built from other
  // fields.
  const digital = [
    ['pix', 'PIX RECEBIDO', 'Pix'],
    ['debit', 'CARTÃO DE DÉBITO', 'Cartão de débito'],
    ['credit', 'CARTÃO DE CRÉDITO', 'Cartão de crédito'],
  ] as const

  // The drawer list follows the formula in the hint of the first figure: 100 at the start + 250
  // received - 30 change + 50 supplies - 80 withdrawals = 290. The total is not added up here but
  // taken from drawerExpected, so whatever else comes to count there needs a line of its own, or
  // the list no longer explains its last line.
  return (
    <>
      <div className="figures cash-figures">
        <Figure name="DINHEIRO NA GAVETA" hint="Fundo + dinheiro - trocos + suprimentos - sangrias">
          {moneyText(figures.drawerExpected)}
        </Figure>
        {digital.map(([method, caption]) => (
          <Figure
            key={method}
            name={caption}
            hint={`Recebido ${currency(figures[method].gross)} • sangrias ${currency(withdrawn(method))}`}
          >
            {moneyText(balances[method])}
          </Figure>
        ))}
        <Figure
          name="TOTAL VENDIDO"
          hint={`${figures.saleCount} venda(s) • bruto ${currency(figures.grossTotal)} • ${paidAsMade}`}
        >
          {moneyText(figures.salesTotal)}
        </Figure>
      </div>

      <div className="cash-pair">
        <section>
          <Head above="CONFERÊNCIA DA GAVETA" title="Como o dinheiro físico foi calculado">
            <Button look="ghost" icon={RefreshCw} onClick={onRefresh}>
              Atualizar
            </Button>
          </Head>
          <dl className="bill">
            <Line name="Fundo inicial">{moneyText(figures.openingAmount)}</Line>
            <Line name="Dinheiro recebido">{moneyText(figures.cashReceived)}</Line>
            <Line name="Troco entregue">{less(figures.cashChange)}</Line>
            <Line name="Suprimentos em dinheiro">{moneyText(figures.cashSupplies)}</Line>
            <Line name="Sangrias em dinheiro">{less(figures.cashWithdrawals)}</Line>
            <Line name="TOTAL ESPERADO NA GAVETA" strong>
              {moneyText(figures.drawerExpected)}
            </Line>
          </dl>
        </section>
        <section>
          <Head above="RESULTADO DA OPERAÇÃO" title="Vendas e lucro" below={`Vendas ${paidAsMade}`} />
          <dl className="bill">
            <Line name="Faturamento bruto">{moneyText(figures.grossTotal)}</Line>
            <Line name="Acréscimos cobrados">+ {moneyText(figures.surcharges)}</Line>
            <Line name="Descontos concedidos">{less(figures.discounts)}</Line>
            <Line name="Total vendido">{moneyText(figures.salesTotal)}</Line>
            <Line name="Custo dos produtos">{less(figures.productCost)}</Line>
            {figures.additionalCosts > 0 && <Line name="Custos adicionais">{less(figures.additionalCosts)}</Line>}
            <Line name="Taxas de pagamentos">{less(figures.paymentFees)}</Line>
            <Line name="Impostos estimados">{less(figures.taxTotal)}</Line>
            <Line name="Receita líquida">{moneyText(figures.netRevenue)}</Line>
            <Line name="LUCRO LÍQUIDO" strong>
              {moneyText(figures.netProfit)}
            </Line>
          </dl>
        </section>
      </div>

      <section>
        <Head above="FORMAS DE PAGAMENTO" title="Conferência separada por recebimento" />
        <div className="figures">
          <Figure
            name="Dinheiro das vendas"
            hint={[
              `Recebido ${currency(figures.cashReceived)}`,
              `troco ${currency(figures.cashChange)}`,
              `líquido na gaveta ${currency(figures.cashSales)}`,
              `sangrias ${currency(withdrawn('cash'))}`,
            ].join(' • ')}
          >
            {moneyText(figures.cashSales)}
          </Figure>
          {digital.map(([method, , name]) => (
            <Figure
              key={method}
              name={name}
              hint={[
                `${figures[method].count} venda(s)`,
                `recebido ${currency(figures[method].gross)}`,
                `sangrias ${currency(withdrawn(method))}`,
                `líquido antes da sangria ${currency(figures[method].net)}`,
              ].join(' • ')}
            >
              {moneyText(balances[method])}
            </Figure>
          ))}
        </div>
        <Table
          columns={paymentColumns}
          rows={figures.payments}
          rowKey={payment => `${payment.kind}:${payment.provider}:${payment.method_code}`}
          empty={<EmptyState title="Nenhuma venda neste caixa" text="" />}
        />
      </section>
      <Movements of={figures.movementDetails} />
    </>
  )
}

/**
 * Kept outside the component, so the columns are the same objects on every render. They stand
 * below their use, which works because they are read only when rendering, after the module has
 * been evaluated. The last column goes by the kind of payment alone: 'cash' is in the drawer,
 * whatever the provider.
 */
const paymentColumns: Column<PaymentGroup>[] = [
  {
    key: 'method',
    label: 'Forma',
    // Only the provider 'manual' is shown as taken by hand. Any other value reads as integrated,
    // including one that is added later.
    cell: payment => (
      <span className="two">
        {payment.method_name}
        <small className="quiet">{payment.provider === 'manual' ? 'Manual / maquininha' : 'Integrado'}</small>
      </span>
    ),
  },
  { key: 'sales', label: 'Vendas', number: true, cell: payment => payment.sale_count },
  { key: 'gross', label: 'Bruto', number: true, cell: payment => moneyText(payment.grossTotal) },
  { key: 'received', label: 'Recebido', number: true, cell: payment => moneyText(payment.receivedTotal) },
  { key: 'change', label: 'Troco', number: true, cell: payment => moneyText(payment.changeTotal) },
  { key: 'fees', label: 'Taxas', number: true, cell: payment => less(payment.feeTotal) },
  { key: 'net', label: 'Líquido', number: true, cell: payment => moneyText(payment.netTotal) },
  { key: 'drawer', label: 'Gaveta', cell: payment => (payment.kind === 'cash' ? 'Sim' : 'Não') },
]

/**
 * Takes the movements of all methods, not only those in cash, so its rows need not add up to the
 * supplies and withdrawals of the drawer list above.
 */
function Movements({ of: movements }: { of: readonly CashMovement[] }) {
  const navigate = useNavigate()
  // Without access to the reports screen the button is left out, not disabled. The path is written
  // here and again in the navigation, so both must change together.
  const reports = useScreenOpen('/relatorios')
  return (
    <section>
      <Head
        above="RASTREIO DE SAÍDAS E ENTRADAS"
        title="Sangrias e movimentações deste caixa"
        below="Veja de onde saiu, para que serviu e quem recebeu cada valor."
      >
        {reports && (
          <Button look="ghost" onClick={() => navigate('/relatorios')}>
            Abrir relatórios
          </Button>
        )}
      </Head>
      <Table
        columns={movementColumns}
        rows={movements}
        rowKey={movement => movement.id}
        empty={<EmptyState title="Nenhuma sangria ou suprimento neste caixa" text="" />}
      />
    </section>
  )
}

/**
 * Puts a main text over a quieter one in a single table cell. It takes plain strings, so the
 * columns settle missing values before calling it.
 */
const cell = (first: string, second: string) => (
  <span className="two">
    {first}
    <small className="quiet">{second}</small>
  </span>
)

/**
 * The first and the last column put the same question to the type: 'withdrawal' is money going
 * out, anything else is shown as a supply. They have to stay alike, or the wording and the sign of
 * a row would contradict each other.
 */
const movementColumns: Column<CashMovement>[] = [
  {
    key: 'kind',
    label: 'Movimento',
    cell: movement =>
      cell(
        `${movement.type === 'withdrawal' ? 'SANGRIA / SAÍDA' : 'SUPRIMENTO'} • ${cashMovementReasonLabel(movement.purpose_code)}`,
        movement.note,
      ),
  },
  {
    key: 'method',
    label: 'FORMA / ORIGEM',
    // When movementParty finds nobody to name, the row says so instead of leaving the second line
    // blank.
    cell: movement =>
      cell(movementMethodLabel(movement.payment_method), movementParty(movement) || 'Sem destinatário informado'),
  },
  {
    key: 'at',
    label: 'REGISTRADO',
    // A movement without a recorded name, or with an empty one, is put down to a general word.
    cell: movement => cell(formatDateTimeShort(movement.created_at), `por ${movement.created_by_name || 'Operador'}`),
  },
  {
    key: 'amount',
    label: 'Valor',
    number: true,
    // The type alone decides the sign, and the amount goes through unchanged, so it is expected to
    // be positive: a withdrawal of 80 is stored as 80 and gets its minus here.
    cell: movement => `${movement.type === 'withdrawal' ? '-' : '+'} ${moneyText(movement.amount)}`,
  },
]
