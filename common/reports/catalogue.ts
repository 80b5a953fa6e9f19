/*
 * Holds the fixed tables of reports and turns them into the lists that the rest of the program
 * reads. Two tables of tuples, one for every company and one for car parts, are mapped to entries
 * once, when the module loads; a flag then picks which of the two finished catalogs a caller gets.
 * The choices for questions and links are derived from that same catalog, so a report that is
 * hidden from the list is missing there too. The reports asked for by name alone stand apart and
 * pass through neither catalog. Nothing here runs a report: the type is the key that ties an entry
 * to whatever produces its figures.
 */
import type { ListedReportType } from './types'

export type ReportCatalogEntry = {
  /**
   * A plain string and not `ListedReportType`, because the car parts reports go through the same
   * shape and their types are not in that union.
   */
  type: string
  title: string
  description: string
  /**
   * Free text that the compiler doesn't check, so a new row has to repeat an existing spelling
   * exactly to fall under the same category. "Moda" occurs only in the two fashion rows, and
   * therefore disappears from the car parts catalog along with them.
   */
  category: string
  /** The screen that owns what the report shows. */
  route: string
}

/**
 * The order is binding: all four are strings, so a title and a description that change places
 * still compile and merely show up wrong.
 */
type Row = [title: string, description: string, category: string, route: string]

/**
 * One description shared by the `smart_` rows, which also share the route "/relatorios"; changing
 * it changes all eight.
 */
const smart = 'Consulta por escrito com filtros conferidos antes de abrir'

// biome-ignore format: a table is read line by line.
const rows: Record<ListedReportType, Row> = {
  smart_product: ['Ficha completa do produto', smart, 'Estoque', '/relatorios'],
  smart_customers: ['Clientes que mais compraram', smart, 'Cadastros', '/relatorios'],
  smart_least: ['Produtos menos vendidos', smart, 'Vendas', '/relatorios'],
  smart_dormant: ['Produtos sem venda', smart, 'Estoque', '/relatorios'],
  smart_employees: ['Funcionários ativos e inativos', smart, 'Equipe', '/relatorios'],
  smart_supplier: ['Produtos por fornecedor', smart, 'Estoque', '/relatorios'],
  smart_sales: ['Vendas por data e horário', smart, 'Vendas', '/relatorios'],
  smart_best: ['Ranking de produtos vendidos', smart, 'Vendas', '/relatorios'],
  products: ['Produtos e combos', 'Custo atual, preço e lucro estimado; combos sem duplicar o estoque físico', 'Estoque', '/produtos'],
  orders: ['Pedidos e atendimentos', 'Quantidade, status, origem, caixa, operador e itens de cada pedido', 'Gestão', '/vendas'],
  performance_compare: ['Comparativos e melhores caixas', 'Período anterior, ranking por caixa e operador, despesas e fiados', 'Gestão', '/'],
  daily: ['Resumo operacional', 'Vendas, pagamentos e lucro do período escolhido', 'Gestão', '/'],
  shifts: ['Turnos e caixas', 'Manhã, tarde, noite e madrugada com operadores e caixas abertos', 'Caixa', '/caixa'],
  best_sellers: ['Produtos mais vendidos', 'Quantidade, faturamento e lucro por produto', 'Vendas', '/produtos'],
  products_sold_advanced: ['Produtos vendidos', 'Clique nos produtos que deseja analisar; o relatório atualiza sozinho', 'Vendas', '/produtos'],
  suppliers_sold: ['Fornecedor vendido', 'Seleção prática por fornecedor, sem segurar Ctrl', 'Estoque', '/fornecedores'],
  vendors: ['Vendedores e comissões', 'Ranking, vendas atribuídas e comissão por período', 'Equipe', '/vendedores'],
  peak_hours: ['Horários de pico', 'Descubra quando a loja mais vende', 'Vendas', '/vendas'],
  purchase_list: ['Lista de compras', 'Reposição automática organizada por fornecedor', 'Estoque', '/reposicao'],
  expiry: ['Validades por lote', 'Produtos vencidos, próximos da validade e quantidades por lote', 'Estoque', '/produtos'],
  sales: ['Vendas e lucratividade', 'Receita, custos, taxas, impostos e margem', 'Vendas', '/vendas'],
  inventory_balance: ['Balanço de estoque', 'Selecione categorias e produtos; confira quantidade, custo e valor de venda', 'Estoque', '/produtos'],
  fashion_grade_sales: ['Vendas por tamanho e cor', 'Giro, faturamento, custo, lucro e margem das grades vendidas', 'Moda', '/produtos'],
  fashion_collection_sales: ['Desempenho por coleção', 'Compare coleções, público, estoque, custo e valor potencial', 'Moda', '/produtos'],
  returns: ['Devoluções e vasilhames', 'Pendências por cliente, reposições, perdas, quarentena e auditoria', 'Estoque', '/devolucoes'],
  cash: ['Caixas e pagamentos', 'Fechamentos, formas e diferenças', 'Caixa', '/caixa'],
  cash_movements: ['Sangrias e movimentações', 'Dinheiro, Pix, cartões, finalidade e quem recebeu', 'Caixa', '/caixa'],
  customers: ['Clientes e relacionamento', 'Compras, cadastro e histórico', 'Cadastros', '/clientes'],
  credit: ['Fiados, dívidas e acordos', 'Importadas, vendas fiadas, vencimentos e valores em aberto', 'Financeiro', '/fiados'],
  operators: ['Operadores e desempenho', 'Vendas, horários e produtividade', 'Equipe', '/usuarios'],
  finance: ['Financeiro e DRE', 'Contas, entradas, saídas e resultado', 'Financeiro', '/financeiro'],
}

/** Of a shop for car parts; all are made of one answer, of which each shows a list. */
// biome-ignore format: a table is read line by line.
const partsRows: readonly [type: string, ...Row, list: string][] = [
  ['autoparts_vehicle_sales', 'Vendas por veículo', 'Carro ou moto, montadora, modelo, ano, peças vendidas e faturamento', 'Veículos', '/autopecas', 'sales'],
  ['autoparts_makes', 'Cobertura por montadora', 'Marcas, modelos sincronizados, aplicações e peças vinculadas', 'Veículos', '/autopecas', 'makes'],
  ['autoparts_customer_vehicles', 'Veículos dos clientes', 'Frota cadastrada, proprietários e cobertura de peças por modelo', 'Veículos', '/clientes', 'customerVehicles'],
  ['autoparts_unlinked', 'Peças sem veículo vinculado', 'Produtos que ainda precisam de aplicação em carro ou moto', 'Veículos', '/produtos', 'unlinked'],
  ['autoparts_stock', 'Estoque técnico de peças', 'Código da peça, OEM, aplicações, mínimo, custo, preço e sugestão de compra', 'Estoque', '/produtos', 'products'],
  ['autoparts_abc', 'Curva ABC de autopeças', 'Giro, faturamento, lucro, saldo e última venda por peça', 'Vendas', '/produtos', 'abc'],
  ['autoparts_locations', 'Localização física das peças', 'Loja, depósito, corredor, saldo reservado e estoque baixo', 'Estoque', '/autopecas', 'stockLocations'],
  ['autoparts_supplier_prices', 'Comparativo de fornecedores', 'Código do fornecedor, último custo e diferença para o custo atual', 'Compras', '/fornecedores', 'supplierPrices'],
  ['autoparts_purchases', 'Compras por fornecedor', 'Entradas, itens, unidades, total comprado e última reposição', 'Compras', '/reposicao', 'purchases'],
  ['autoparts_inventory', 'Inventário e divergências', 'Contagens, localização, saldo anterior, contado e ajuste', 'Estoque', '/autopecas', 'inventoryCounts'],
  ['autoparts_workshop', 'Oficina e ordens de serviço', 'Ordens por status, valores e tempo previsto versus realizado', 'Oficina', '/autopecas', 'workOrders'],
  ['autoparts_warranties', 'Garantias e trocas de peças', 'Atendimentos, quantidades e andamento das garantias', 'Garantias', '/autopecas', 'warranties'],
]

/**
 * The open tail lets one function take both tables: a general row has five strings once its key is
 * put in front, a car parts row has a sixth, the name of its list.
 */
type Entry = readonly [type: string, ...Row, ...string[]]
/**
 * Reads by position and drops whatever follows the route, so the list name never reaches an entry;
 * `partsListOf` gets it from the table itself.
 */
const entryOf = ([type, title, description, category, route]: Entry): ReportCatalogEntry => ({
  type,
  title,
  description,
  category,
  route,
})

/**
 * Keeps the order in which `rows` is written, since its keys are not numeric: moving a row there
 * moves it in the catalog. The record type demands a row for each `ListedReportType`, so none can
 * be forgotten.
 */
const reportCatalog = Object.entries(rows).map(([type, row]) => entryOf([type, ...row]))

/**
 * These have to match keys of `rows` letter for letter. They are plain strings, so a key renamed
 * there would compile and its report would turn up for car parts shops.
 */
const notForAutoparts = ['returns', 'fashion_grade_sales', 'fashion_collection_sales']
/**
 * The general reports come first, less the excluded ones, then the car parts: 31 - 3 + 12 = 40
 * entries. Both catalogs are built once and handed out without copying, so a caller that wants
 * another order must sort a copy.
 */
const partsCatalog = [...reportCatalog.filter(({ type }) => !notForAutoparts.includes(type)), ...partsRows.map(entryOf)]

/** Which list of the shop's one answer a report of car parts shows; undefined for any other report. */
export const partsListOf = (type: string): string | undefined => partsRows.find(([known]) => known === type)?.[5]

/** The reports that this company can open. */
export const visibleReportCatalog = (autoparts: boolean): readonly ReportCatalogEntry[] =>
  autoparts ? partsCatalog : reportCatalog

/**
 * Has no category or route and is in neither catalog; only `reportRequestCatalog` offers it, at
 * the head of its list.
 */
export const generalReport = { type: 'general_complete', title: 'Relatório geral personalizado' }

export type ReportChoice = Pick<ReportCatalogEntry, 'type' | 'title'>

/** What a written question and a link may ask for. */
export const reportRequestCatalog = (autoparts: boolean): ReportChoice[] => [
  generalReport,
  ...visibleReportCatalog(autoparts).map(({ type, title }) => ({ type, title })),
]

/** Figures that stand on a screen of their line of business alone: no list of reports has them, but one can ask for them. */
// biome-ignore format: a table is read line by line.
export const askedReports: readonly (ReportChoice & { route: string })[] = [
  { type: 'delivery_daily', title: 'Pedidos do delivery por dia', route: '/delivery-relatorios' },
  { type: 'delivery_drivers', title: 'Entregas por entregador', route: '/delivery-relatorios' },
  { type: 'delivery_tables', title: 'Vendas por mesa', route: '/delivery-relatorios' },
  { type: 'petshop_summary', title: 'Atendimentos e serviços do pet shop', route: '/petshop' },
]
