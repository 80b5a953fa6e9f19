/** Reports that answer a question instead of listing a period. */
export const smartReportTypes = [
  { type: 'smart_product', label: 'Ficha completa do produto', group: 'Estoque' },
  { type: 'smart_customers', label: 'Clientes que mais compraram', group: 'Cadastros' },
  { type: 'smart_least', label: 'Produtos menos vendidos', group: 'Vendas' },
  { type: 'smart_dormant', label: 'Produtos sem venda', group: 'Estoque' },
  { type: 'smart_employees', label: 'Funcionários ativos e inativos', group: 'Equipe' },
  { type: 'smart_supplier', label: 'Produtos por fornecedor', group: 'Estoque' },
  { type: 'smart_sales', label: 'Vendas por data e horário', group: 'Vendas' },
  { type: 'smart_best', label: 'Ranking de produtos vendidos', group: 'Vendas' },
] as const

/**
 * The phrases by which a typed request names a report, without accents. The first report with a phrase in the sentence
 * is meant, so a narrow phrase stands before the wide one that it contains.
 */
export const reportKeywords: readonly (readonly [type: string, phrases: readonly string[]])[] = [
  ['general_complete', ['relatorio geral', 'semanal de tudo', 'tudo da semana', 'completo da loja', 'geral da semana']],
  ['smart_employees', ['funcionarios ativos', 'funcionarios inativos', 'equipe ativa', 'funcionarios cadastrados']],
  ['smart_customers', ['clientes que mais compr', 'melhores clientes', 'ranking de clientes', 'clientes mais compr']],
  ['smart_dormant', ['sem vender', 'sem venda', 'nao vendem', 'nao vende', 'parados', 'encalhados']],
  ['smart_least', ['menos vende', 'menos vendido', 'baixo giro']],
  ['smart_best', ['mais vende', 'mais vendido']],
  ['smart_supplier', ['produtos do fornecedor', 'produtos de fornecedor', 'produtos por fornecedor']],
  [
    'smart_product',
    [
      'ficha do produto',
      'ficha completa',
      'relatorio do produto',
      'completo do produto',
      'relatorio completo do produto',
    ],
  ],
  ['inventory_balance', ['estoque', 'balanco']],
  ['suppliers_sold', ['fornecedor vendido', 'vendas por fornecedor']],
  ['credit', ['fiado', 'divida', 'acordo', 'carne']],
  ['finance', ['financeiro', 'dre', 'despesas']],
  ['sales', ['vendas', 'lucratividade']],
  ['cash_movements', ['sangria', 'movimentacoes']],
  ['cash', ['pagamentos', 'fechamentos']],
  ['shifts', ['turnos']],
  ['operators', ['desempenho dos funcionarios', 'operadores']],
  ['vendors', ['comissoes', 'vendedores']],
  ['customers', ['clientes', 'relacionamento']],
  ['orders', ['pedidos', 'atendimentos']],
  ['daily', ['resumo operacional', 'resumo do dia']],
  ['performance_compare', ['comparativos', 'melhores caixas']],
  ['peak_hours', ['horarios de pico']],
  ['purchase_list', ['lista de compras', 'reposicao']],
  ['expiry', ['validade', 'vencidos por lote']],
  ['returns', ['devolucoes', 'vasilhames']],
  ['products_sold_advanced', ['produtos vendidos']],
  ['fashion_grade_sales', ['tamanho e cor', 'grade de vendas']],
  ['fashion_collection_sales', ['colecoes', 'colecao']],
]

/** What a bar of the sales chart and of the revenue chart stands for. */
export const salesChartSeries = { sold: 'Vendido', received: 'Recebido' } as const
export const revenueChartSeries = { gross: 'Faturamento bruto', net: 'Resultado líquido' } as const
export const revenueChartLabel = 'Faturamento e resultado líquido'
