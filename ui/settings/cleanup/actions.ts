/*
 * Describes the cleanups on offer and how many records each one touches. Every choice and every
 * scope carries its own count function over the same set of counts, so the screen can show a
 * number without knowing which action it belongs to. The custom selection builds its number from
 * the scopes; the other choices read the counts directly.
 */
import type { CleanupAction, CleanupScope } from '../../../common/company/cleanup'
import type { CleanupPreview } from '../../../main/cleanup/preview'

type Counts = Pick<
  CleanupPreview,
  'products' | 'customers' | 'suppliers' | 'sales' | 'salesInPeriod' | 'fiscalDocuments'
>

/**
 * Stands in while no preview has arrived. Being typed as Counts, it must gain a zero whenever a
 * field is added there.
 */
export const noCounts: Counts = {
  products: 0,
  customers: 0,
  suppliers: 0,
  sales: 0,
  salesInPeriod: 0,
  fiscalDocuments: 0,
}

/**
 * The parts that a custom selection is made of. Sales count by period here, not in total.
 */
export const scopes: readonly { id: CleanupScope; label: string; count(of: Counts): number }[] = [
  { id: 'products', label: 'Produtos, variações e estoque', count: of => of.products },
  { id: 'customers', label: 'Clientes e dados pessoais', count: of => of.customers },
  { id: 'suppliers', label: 'Fornecedores e compras vinculadas', count: of => of.suppliers },
  { id: 'sales', label: 'Vendas do período escolhido', count: of => of.salesInPeriod },
  { id: 'fiscal', label: 'Histórico e fila fiscal', count: of => of.fiscalDocuments },
]

export type CleanupChoice = {
  action: CleanupAction
  caption: string
  title: string
  text: string
  count(of: Counts): number
}

export const choices: readonly CleanupChoice[] = [
  {
    action: 'selected_data',
    caption: 'SELEÇÃO PERSONALIZADA',
    title: 'Escolher o que deseja apagar',
    text: 'Marque produtos, clientes, fornecedores, vendas e/ou histórico fiscal. Você pode combinar várias opções em uma única limpeza protegida.',
    // Adds up every scope, as if all were ticked: 10 products, 4 customers, 2 suppliers, 3 sales
    // in the period and 1 fiscal document give 20.
    count: of => scopes.reduce((sum, scope) => sum + scope.count(of), 0),
  },
  {
    action: 'all_products',
    caption: 'LIMPEZA ADMINISTRATIVA',
    title: 'Apagar todos os produtos',
    text: 'Retira todo o catálogo ativo, variações, códigos e estoque. O nome dos itens já vendidos continua no histórico.',
    count: of => of.products,
  },
  {
    action: 'all_customers',
    caption: 'LIMPEZA ADMINISTRATIVA',
    title: 'Apagar todos os clientes',
    text: 'Remove clientes da busca e apaga os dados pessoais, preservando somente os totais históricos das vendas.',
    count: of => of.customers,
  },
  {
    action: 'sales_period',
    caption: 'POR DATA',
    title: 'Apagar vendas por período',
    text: 'Escolha a data inicial e final. Pagamentos, itens, documentos locais e fiados ligados às vendas também são removidos.',
    count: of => of.salesInPeriod,
  },
  {
    action: 'all_data',
    caption: 'LIMPEZA ADMINISTRATIVA',
    title: 'Apagar todos os dados operacionais',
    text: 'Zera vendas, caixa, produtos, estoque, clientes, fornecedores e histórico fiscal. Empresa, plano, certificado, funcionários e formas de pagamento permanecem.',
    // Takes all sales, whatever the period: with the same 10, 4, 2 and 1 but 50 sales overall,
    // this gives 67.
    count: of => of.products + of.customers + of.suppliers + of.sales + of.fiscalDocuments,
  },
]
