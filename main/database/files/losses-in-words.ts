import { formatBusinessDateTime } from '../../frame/clock'
import { type Losses, lastChanges } from './losses'

const moment = (at: string) => formatBusinessDateTime(at, { timeStyle: 'short' })

/** What a repaired database lacks, one sentence each: above all, which sales are not in it any more. */
export const lossesInWords = ({ missingSales, incomplete }: Losses): string[] => [
  ...(missingSales ? [missing(missingSales)] : []),
  ...(incomplete ? [unread(incomplete)] : []),
]

const records: Record<string, string> = {
  [lastChanges]: 'últimas alterações',
  settings: 'configurações',
  users: 'funcionários',
  products: 'produtos',
  product_variants: 'tamanhos e cores',
  categories: 'categorias',
  customers: 'clientes',
  suppliers: 'fornecedores',
  payment_methods: 'formas de pagamento',
  sale_items: 'itens das vendas',
  sale_payments: 'pagamentos das vendas',
  stock_adjustments: 'movimentos de estoque',
  cash_sessions: 'caixas',
  cash_movements: 'movimentos de caixa',
  accounts: 'contas',
  credit_sales: 'vendas a prazo',
  credit_installments: 'parcelas',
  credit_payments: 'pagamentos de parcelas',
  product_returns: 'devoluções',
  sale_return_financials447: 'devoluções',
  sale_return_lines447: 'devoluções',
  sale_return_refunds457: 'devoluções',
  customer_credit_vouchers447: 'créditos de devolução',
  customer_credit_redemptions447: 'créditos de devolução',
  gas_stock_reservations524: 'produtos reservados para entregas',
  audit_logs: 'histórico de ações',
}

function unread({ tables, filledFrom }: NonNullable<Losses['incomplete']>): string {
  const names = [...new Set(tables.map(table => records[table] ?? 'outros registros'))].join(', ')
  const rest = filledFrom
    ? `O que faltava veio da cópia de ${moment(filledFrom)}; o que era mais novo se perdeu.`
    : 'O que faltava se perdeu.'
  return `Não foi possível ler tudo em: ${names}. ${rest} Confira esses dados.`
}

function missing({ from, to, count }: NonNullable<Losses['missingSales']>): string {
  const period = from ? `entre ${moment(from)} e ${moment(to)}` : `até ${moment(to)}`
  const sales = count === null ? 'as vendas feitas' : count === 1 ? '1 venda feita' : `até ${count} vendas feitas`
  const unknown = count === null ? ' Não foi possível saber quantas são.' : ''
  return `FALTAM ${sales} ${period}.${unknown} Confira os comprovantes desse período.`
}
