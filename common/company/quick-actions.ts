/* Everything an operator can reach by a key or by a button of the quick bar. The main process checks what is stored
   against this table; the page adds the icons (ui/shell/layout/menu/quick-actions.ts). */

/** id, group, label, description, default key, route. Without a route the action works on the screen that is open. */
const rows = [
  [
    'open_deliveries524',
    'Frente de caixa',
    'Entregas',
    'Pedidos, clientes, motoboys e recebimentos.',
    '',
    '/entregas-gas',
  ],
  ['open_delivery', 'Delivery', 'Delivery', 'Abre pedidos por canal.', '', '/delivery'],
  ['open_ifood', 'Delivery', 'iFood', 'Abre pedidos por canal.', '', '/ifood'],
  ['open_99food', 'Delivery', '99Food', 'Abre pedidos por canal.', '', '/99food'],
  ['open_dashboard', 'Navegação', 'Visão geral', 'Abre o painel principal.', 'Alt+1', '/'],
  ['open_pdv', 'Navegação', 'Frente de caixa', 'Abre o PDV para iniciar ou continuar uma venda.', 'Alt+2', '/pdv'],
  [
    'open_autoparts_management',
    'Módulo ativo',
    'Gestão Autopeças',
    'Abre aplicações, veículos, oficina e relatórios Autopeças.',
    '',
    '/autopecas',
  ],
  [
    'open_petshop_management',
    'Módulo ativo',
    'Gestão Pet Shop',
    'Abre pets, tutores, agenda, planos e prontuários.',
    '',
    '/petshop',
  ],
  ['open_sales', 'Navegação', 'Vendas', 'Abre o histórico de vendas.', 'Alt+3', '/vendas'],
  ['open_cash', 'Navegação', 'Caixa', 'Abre a tela de abertura, sangria e fechamento.', 'Alt+4', '/caixa'],
  ['open_products', 'Navegação', 'Produtos', 'Abre o catálogo de produtos.', 'Alt+5', '/produtos'],
  ['open_customers', 'Navegação', 'Clientes', 'Abre o cadastro de clientes.', 'Alt+6', '/clientes'],
  ['open_reports', 'Navegação', 'Relatórios', 'Abre os relatórios gerenciais.', 'Alt+7', '/relatorios'],
  ['open_returns', 'Navegação', 'Devoluções', 'Abre devoluções, perdas e quarentena.', '', '/devolucoes'],
  [
    'open_assistance',
    'Navegação',
    'Assistência técnica',
    'Abre ordens de serviço e recebimento de aparelhos.',
    '',
    '/assistencia',
  ],
  ['open_quotes', 'Navegação', 'Orçamentos', 'Abre propostas, negociações e orçamentos.', '', '/orcamentos'],
  [
    'open_catalog_online',
    'Navegação',
    'Catálogo e WhatsApp',
    'Abre o catálogo online e os pedidos pelo WhatsApp.',
    '',
    '/catalogo-whatsapp',
  ],
  ['open_categories', 'Navegação', 'Categorias', 'Abre as categorias do catálogo.', '', '/categorias'],
  [
    'open_suppliers',
    'Navegação',
    'Fornecedores / Notas',
    'Abre fornecedores, compras e notas de entrada.',
    '',
    '/fornecedores',
  ],
  ['open_vendors', 'Navegação', 'Vendedores', 'Abre vendedores, comissões e vínculos.', '', '/vendedores'],
  ['open_finance', 'Navegação', 'Financeiro', 'Abre vendas, despesas, contas e lucro.', '', '/financeiro'],
  ['open_costs', 'Navegação', 'Despesas / desperdícios', 'Abre despesas, perdas e desperdícios.', '', '/custos'],
  ['open_consumption', 'Navegação', 'Consumo interno', 'Abre os consumos internos da empresa.', '', '/consumos'],
  ['open_restock', 'Navegação', 'Lista de compras', 'Abre estoque baixo e lista de reposição.', '', '/reposicao'],
  ['open_reminders', 'Navegação', 'Lembretes', 'Abre tarefas, alertas e lembretes.', '', '/lembretes'],
  [
    'open_fiscal',
    'Navegação',
    'Fiscal / cupons',
    'Abre NFC-e, histórico de documentos e diagnóstico fiscal.',
    '',
    '/fiscal',
  ],
  ['open_users', 'Navegação', 'Funcionários', 'Abre funcionários, acessos e permissões.', '', '/usuarios'],
  [
    'open_equipment',
    'Navegação',
    'Equipamentos',
    'Abre impressoras, gaveta, balança e periféricos.',
    '',
    '/equipamentos',
  ],
  ['open_support', 'Navegação', 'Ajuda e suporte', 'Abre chamados e atendimento técnico.', '', '/suporte'],
  ['open_tutorials', 'Navegação', 'Tutoriais', 'Abre guias e treinamentos do sistema.', '', '/tutoriais'],
  [
    'open_credit',
    'Navegação',
    'Fiados / Carnê',
    'Abre contas a receber, parcelas e cobranças de clientes.',
    '',
    '/fiados',
  ],
  [
    'open_tables',
    'Frente de caixa',
    'Mesas / comandas',
    'Abre a central de mesas e comandas no acesso rápido.',
    'F8',
    '/comandas',
  ],
  ['open_settings', 'Navegação', 'Configurações', 'Abre as configurações do PDV.', 'Alt+8', '/configuracoes'],
  ['open_shortcuts', 'Navegação', 'Atalhos e botões', 'Abre esta central de atalhos.', 'Alt+9', '/atalhos'],
  [
    'focus_product_search',
    'Frente de caixa',
    'Focar busca de produto',
    'Leva o cursor para código, barras ou nome.',
    'F2',
  ],
  ['new_sale', 'Frente de caixa', 'Nova venda / nova aba', 'Cria outro atendimento sem perder a venda atual.', 'F4'],
  ['select_customer', 'Frente de caixa', 'Selecionar cliente', 'Abre a busca de clientes cadastrados.', 'F6'],
  ['cpf_invoice', 'Frente de caixa', 'CPF/CNPJ na nota', 'Abre o preenchimento fiscal rápido no checkout.', 'F7'],
  [
    'finish_sale',
    'Frente de caixa',
    'Finalizar / receber venda',
    'Abre o checkout e, ao pressionar novamente, mostra as formas de pagamento rápidas.',
    'F10',
  ],
  [
    'checkout_payment_cash',
    'Pagamento no checkout',
    'Receber em dinheiro',
    'Seleciona Dinheiro e posiciona no valor recebido para calcular o troco.',
    'F1',
  ],
  [
    'checkout_payment_pix',
    'Pagamento no checkout',
    'Receber por PIX',
    'Seleciona o PIX ativo da loja para gerar o QR Code do valor da venda.',
    'F3',
  ],
  [
    'checkout_payment_debit',
    'Pagamento no checkout',
    'Receber no débito',
    'Seleciona a maquininha ou integração configurada para cartão de débito.',
    'F5',
  ],
  [
    'checkout_payment_credit',
    'Pagamento no checkout',
    'Receber no crédito',
    'Seleciona cartão de crédito e libera a escolha de parcelas.',
    'F9',
  ],
  [
    'checkout_payment_store_credit',
    'Pagamento no checkout',
    'Vender fiado / convênio',
    'Seleciona Fiado / convênio e mantém a cobrança vinculada ao cliente.',
    'F12',
  ],
  [
    'toggle_kiosk',
    'Frente de caixa',
    'Entrar / sair do modo caixa',
    'Alterna o computador entre o PDV protegido e o uso normal.',
    'F11',
  ],
  ['enter_kiosk', 'Frente de caixa', 'Entrar no modo caixa', 'Abre o PDV em tela cheia protegida.'],
  ['exit_kiosk', 'Frente de caixa', 'Sair do modo caixa', 'Solicita a liberação da tela cheia protegida.'],
  [
    'previous_product_page',
    'Frente de caixa',
    'Página anterior de produtos',
    'Volta uma página do catálogo rápido.',
    'PageUp',
  ],
  [
    'next_product_page',
    'Frente de caixa',
    'Próxima página de produtos',
    'Avança uma página do catálogo rápido.',
    'PageDown',
  ],
  [
    'clear_sale',
    'Frente de caixa',
    'Limpar venda atual',
    'Abre a confirmação protegida para limpar a aba.',
    'Ctrl+Delete',
  ],
  [
    'new_product',
    'Produtos e operação',
    'Cadastrar novo produto',
    'Abre o cadastro completo de produto.',
    'Ctrl+Alt+N',
  ],
  [
    'focus_catalog_search',
    'Produtos e operação',
    'Pesquisar no catálogo',
    'Abre Produtos e posiciona na busca.',
    'Ctrl+Alt+F',
  ],
  [
    'open_cash_action',
    'Produtos e operação',
    'Abrir ou fechar caixa',
    'Abre a ação certa conforme o caixa atual.',
    'Ctrl+Shift+C',
  ],
  ['sync_now', 'Produtos e operação', 'Sincronizar agora', 'Envia e recebe dados sem sair da tela.', 'Ctrl+Shift+S'],
] as const satisfies readonly (readonly [string, string, string, string, string?, string?])[]

/**
 * The union of the ids in the first column. It exists because the rows are declared "as const";
 * without that it would widen to string, and a misspelled id in keyOnly or in a default quick bar
 * would compile. A new row extends the union by itself, while a removed or renamed one turns its
 * remaining uses in those two lists into type errors.
 */
export type QuickActionId = (typeof rows)[number][0]

/**
 * One row with its columns named, as quickActionRows builds it. The tuple's first four columns are
 * required and the last two optional, so the row type can't tell a key from a route: a route
 * written in the fifth place would become the default key. No two rows share a default key at
 * present, but nothing here checks that, so compare a new one with the whole table.
 */
export type QuickActionRow = {
  /**
   * Must be unique among the rows, which the types don't enforce. The two id sets below would
   * merge a duplicate into one entry, while quickActionRows would list it twice.
   */
  id: QuickActionId
  group: string
  label: string
  description: string
  /** Empty: no key until the company chooses one. */
  defaultShortcut: string
  /**
   * Left out altogether, not set to undefined, for an action without a screen of its own, so
   * testing for the property and testing its value give the same answer.
   */
  route?: string
  /** May be a button of the quick bar. */
  quick: boolean
}

/**
 * Actions that can have a key but no button in the quick bar. Being listed here sets quick to
 * false and so keeps the id out of quickBarActionIds; shortcutActionIds doesn't look at it and
 * still holds the id. A new action is allowed in the bar unless it is added here. Having a route
 * makes no difference: open_shortcuts has one and is listed all the same.
 */
const keyOnly = new Set<QuickActionId>([
  'open_shortcuts',
  'checkout_payment_cash',
  'checkout_payment_pix',
  'checkout_payment_debit',
  'checkout_payment_credit',
  'checkout_payment_store_credit',
  'previous_product_page',
  'next_product_page',
  'clear_sale',
  'focus_catalog_search',
])

/**
 * Names the columns and fills the gaps of shorter rows, keeping the table's order. A row of four,
 * such as enter_kiosk, gets an empty default key; a row of five has no route, and spreading the
 * undefined result adds no property. So open_pdv becomes "Alt+2", "/pdv" and quick true, while
 * checkout_payment_cash becomes "F1", no route and quick false. The flag alone doesn't decide
 * about the bar: open_deliveries524 also gets quick true, and it is isAssignable that keeps it out
 * of both sets.
 */
export const quickActionRows: readonly QuickActionRow[] = rows.map(
  ([id, group, label, description, defaultShortcut = '', route]) => ({
    id,
    group,
    label,
    description,
    defaultShortcut,
    ...(route && { route }),
    quick: !keyOnly.has(id),
  }),
)

/** The gas depot puts its own button in front of the bar: nobody assigns a key or a place to it. */
const isAssignable = ({ id }: QuickActionRow) => id !== 'open_deliveries524'

/** The ids that may be stored with a key. */
export const shortcutActionIds: ReadonlySet<string> = new Set(quickActionRows.filter(isAssignable).map(row => row.id))

/** The ids that may be stored in the quick bar. */
export const quickBarActionIds: ReadonlySet<string> = new Set(
  quickActionRows.filter(row => row.quick && isAssignable(row)).map(row => row.id),
)

/**
 * Counted in buttons. Each default bar below names nine actions, which leaves room for three more;
 * a longer default has to stay within this number, since the types don't check the length.
 */
export const QUICK_BAR_SIZE = 12

/**
 * The buttons a bar starts with, in the order listed; all four begin with open_pdv and end with
 * open_settings. The type check proves that an id exists, not that it may stand in the bar: a
 * key-only action such as clear_sale, or open_deliveries524, would compile here although
 * quickBarActionIds lacks it. The keys are not the list of business modules either: fashion,
 * delivery and gas have no bar of their own, and restaurant is no module. Code that looks up a bar
 * by module therefore needs a fallback for those three.
 */
export const defaultQuickBars = {
  retail: [
    'open_pdv',
    'open_products',
    'open_customers',
    'open_sales',
    'open_cash',
    'open_finance',
    'open_reports',
    'open_restock',
    'open_settings',
  ],
  autoparts: [
    'open_pdv',
    'open_autoparts_management',
    'open_products',
    'open_customers',
    'open_sales',
    'open_cash',
    'open_restock',
    'open_reports',
    'open_settings',
  ],
  petshop: [
    'open_pdv',
    'open_petshop_management',
    'open_customers',
    'open_products',
    'open_sales',
    'open_cash',
    'open_finance',
    'open_reports',
    'open_settings',
  ],
  restaurant: [
    'open_pdv',
    'open_tables',
    'open_sales',
    'open_cash',
    'open_products',
    'open_customers',
    'open_finance',
    'open_reports',
    'open_settings',
  ],
} as const satisfies Record<string, readonly QuickActionId[]>
