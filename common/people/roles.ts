/** Who may do what. The main process decides; the page asks the same questions to show or hide things. */

export const roleLabels = {
  owner: 'Proprietário',
  admin: 'Administrador',
  manager: 'Gerente',
  cashier: 'Operador de caixa',
  seller: 'Vendedor',
  stock: 'Estoquista',
  buyer: 'Comprador',
  finance: 'Financeiro',
  mechanic: 'Mecânico',
  waiter: 'Atendente / garçom',
  kitchen: 'Cozinha',
} as const

export type OperatorRole = keyof typeof roleLabels

/** Every right an employee can be given, in the order in which the team screen offers them. */
export const permissionLabels = {
  dashboard: 'Ver dashboard',
  sell: 'Vender, pedidos e entregas',
  delivery_drivers: 'Cadastrar e editar entregadores',
  products: 'Produtos e estoque',
  stock_entry: 'Entrada de estoque',
  customers: 'Cadastrar clientes, endereços e alertas de recompra',
  suppliers: 'Fornecedores',
  vendors: 'Vendedores',
  tables: 'Mesas e comandas',
  table_partial_payment: 'Pagamento parcial de mesa',
  cash: 'Caixa',
  cash_manage: 'Suprimento e fechamento',
  cash_withdrawal: 'Autorizar sangria com seu PIN (inclusive de outro funcionário)',
  pos_price_edit: 'Alterar preço do produto somente no caixa',
  view_cost_profit: 'Ver custo, margem e lucro',
  adjust_stock: 'Ajustar e inventariar estoque',
  delete_product: 'Excluir ou arquivar produto',
  reopen_cash: 'Reabrir caixa conferido',
  emit_fiscal: 'Emitir, cancelar e corrigir nota',
  autoparts_workshop: 'Oficina e ordens de serviço',
  autoparts_warranty: 'Trocas e garantias Autopeças',
  finance: 'Consultar financeiro, fiados e carnês',
  finance_settle: 'Receber, pagar e baixar contas',
  finance_edit: 'Criar e editar contas e vínculos',
  finance_cancel: 'Excluir contas e autorizar estornos',
  finance_import: 'Importar planilhas financeiras',
  finance_export: 'Exportar dados financeiros',
  fiscal: 'Fiscal',
  discount_sale: 'Aplicar desconto',
  cancel_item: 'Cancelar item',
  cancel_sale: 'Cancelar venda',
  change_sale_payment: 'Mudar pagamento da venda',
  returns: 'Registrar devoluções e vasilhames',
  returns_manage: 'Autorizar perdas, quarentena e cancelamento de devolução',
  share_sale_whatsapp: 'Compartilhar venda no WhatsApp',
  reports: 'Relatórios gerais',
  reports_products: 'Relatório de produtos vendidos',
  reports_vendors: 'Relatório de vendedores',
  reports_suppliers: 'Relatório de fornecedores',
  users: 'Funcionários e auditoria',
  settings: 'Configurações',
} as const

export type PermissionKey = keyof typeof permissionLabels

type RoleTable = Record<OperatorRole, readonly (PermissionKey | '*')[]>

/** What a role may do when an operator is stored without a list of their own. */
export const ROLE_DEFAULT_PERMISSIONS: RoleTable = {
  owner: ['*'],
  admin: ['*'],
  manager: [
    'dashboard',
    'sell',
    'products',
    'customers',
    'suppliers',
    'vendors',
    'cash',
    'cash_manage',
    'cash_withdrawal',
    'tables',
    'table_partial_payment',
    'finance',
    'fiscal',
    'users',
    'reports',
    'reports_products',
    'reports_vendors',
    'reports_suppliers',
    'stock_entry',
    'change_sale_payment',
    'discount_sale',
    'share_sale_whatsapp',
    'view_cost_profit',
    'adjust_stock',
    'delete_product',
    'reopen_cash',
    'emit_fiscal',
    'autoparts_workshop',
    'autoparts_warranty',
  ],
  cashier: ['sell', 'customers', 'delivery_drivers', 'cash', 'tables', 'table_partial_payment', 'share_sale_whatsapp'],
  seller: ['sell', 'customers', 'delivery_drivers', 'vendors', 'share_sale_whatsapp'],
  stock: ['products', 'suppliers', 'stock_entry', 'reports_products', 'reports_suppliers', 'adjust_stock'],
  buyer: [
    'dashboard',
    'products',
    'suppliers',
    'stock_entry',
    'reports_products',
    'reports_suppliers',
    'view_cost_profit',
  ],
  finance: [
    'dashboard',
    'finance',
    'reports',
    'reports_products',
    'reports_vendors',
    'reports_suppliers',
    'change_sale_payment',
    'view_cost_profit',
  ],
  mechanic: ['dashboard', 'products', 'customers', 'sell', 'autoparts_workshop'],
  waiter: ['sell', 'customers', 'delivery_drivers', 'tables', 'table_partial_payment'],
  kitchen: [],
}

/**
 * What the team screen ticks when a role is picked. Deliberately not the table above: a person who fills in the form
 * sees and sends the list, while the defaults serve operators that were stored without one.
 */
export const rolePermissionPresets: RoleTable = {
  owner: ['*'],
  admin: ['*'],
  manager: [
    'dashboard',
    'sell',
    'customers',
    'delivery_drivers',
    'cash',
    'cash_withdrawal',
    'tables',
    'table_partial_payment',
    'reports',
    'discount_sale',
    'share_sale_whatsapp',
    'returns',
    'returns_manage',
  ],
  cashier: [
    'sell',
    'customers',
    'delivery_drivers',
    'cash',
    'tables',
    'table_partial_payment',
    'share_sale_whatsapp',
    'returns',
  ],
  seller: ['sell', 'customers', 'delivery_drivers', 'share_sale_whatsapp', 'returns'],
  stock: ['dashboard', 'reports', 'reports_products', 'returns', 'returns_manage'],
  buyer: ['dashboard', 'products', 'suppliers', 'stock_entry', 'reports_products', 'reports_suppliers'],
  finance: [
    'dashboard',
    'finance',
    'reports',
    'reports_products',
    'reports_vendors',
    'reports_suppliers',
    'change_sale_payment',
  ],
  mechanic: ['dashboard', 'products', 'customers', 'sell'],
  waiter: ['sell', 'customers', 'delivery_drivers', 'tables', 'table_partial_payment'],
  kitchen: [],
}

/** The part of an operator record that rights are read from. */
export type OperatorRights = {
  id?: number | string | null
  role?: string | null
  permissions?: readonly string[] | null
}

type MaybeOperator = OperatorRights | null | undefined

/** An owner's or administrator's role in every spelling, without accents and capitals. */
export const ownerAdminNames: readonly string[] = ['owner', 'admin', 'administrator', 'administrador', 'proprietario']

export function normalizedRoleName(role: unknown): string {
  return String(role ?? '')
    .trim()
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
}

/** Owner or administrator in any spelling that a record may carry ("Proprietário", "ADMINISTRADOR"). */
export function isOwnerAdminRole(role: unknown): boolean {
  return ownerAdminNames.includes(normalizedRoleName(role))
}

/**
 * Exactly the stored roles "owner" and "admin". The first steps of a company and the rule of the open cash session ask
 * this one: a spelled-out role opens doors, but does not make somebody responsible for the company's record.
 */
export function isExactOwnerAdminRole(role: unknown): boolean {
  return role === 'owner' || role === 'admin'
}

function isExactManagementRole(role: unknown): boolean {
  return isExactOwnerAdminRole(role) || role === 'manager'
}

function holds(operator: MaybeOperator, key: string): boolean {
  return operator?.permissions?.includes(key) ?? false
}

/** The right itself, "*" or an owner's role, for somebody who is logged in. This is the main process's question. */
export function hasPermission(operator: MaybeOperator, key: string): boolean {
  return Boolean(operator?.id) && (isOwnerAdminRole(operator?.role) || holds(operator, '*') || holds(operator, key))
}

/** The page's question for menu rows, routes and buttons, where "public" means everybody. */
export function operatorHasPermission(operator: MaybeOperator, key: string): boolean {
  return key === 'public' || isOwnerAdminRole(operator?.role) || holds(operator, '*') || holds(operator, key)
}

const FINANCE_SUB_RIGHTS = [
  'finance_settle',
  'finance_edit',
  'finance_cancel',
  'finance_import',
  'finance_export',
] as const satisfies readonly PermissionKey[]

/** Marks a list whose finance rights were chosen one by one; without it "finance" includes them all. */
const FINANCE_SCOPED = 'finance_scoped'

const hasUnscopedFinance = (operator: MaybeOperator) => holds(operator, 'finance') && !holds(operator, FINANCE_SCOPED)

/** The main process's question for finance channels. */
export function financeRight(operator: MaybeOperator, key: string): boolean {
  return (
    isOwnerAdminRole(operator?.role) ||
    holds(operator, '*') ||
    holds(operator, key) ||
    (key.startsWith('finance_') && hasUnscopedFinance(operator))
  )
}

/** The finance screens' question. Unlike `operatorHasPermission` it knows implied finance rights and only exact roles. */
export function operatorCan(operator: MaybeOperator, key: string): boolean {
  return (
    isExactOwnerAdminRole(operator?.role) ||
    holds(operator, '*') ||
    holds(operator, key) ||
    ((FINANCE_SUB_RIGHTS as readonly string[]).includes(key) && hasUnscopedFinance(operator))
  )
}

const needsFinanceScope = (permissions: readonly string[]) =>
  permissions.includes('finance') && !permissions.includes(FINANCE_SCOPED) && !permissions.includes('*')

/** For the team screen: writes out the finance rights that "finance" alone implies, so that each can be unticked. */
export function expandFinancePermissions(permissions: readonly string[]): string[] {
  if (!needsFinanceScope(permissions)) return [...permissions]
  return [...permissions, FINANCE_SCOPED, ...FINANCE_SUB_RIGHTS.filter(key => !permissions.includes(key))]
}

/** For storing: from now on only the finance rights that are listed count. */
export function scopeFinancePermissions(permissions: readonly string[]): string[] {
  return needsFinanceScope(permissions) ? [...permissions, FINANCE_SCOPED] : [...permissions]
}

export function defaultPermissionsOf(role: unknown): string[] {
  return Object.hasOwn(ROLE_DEFAULT_PERMISSIONS, String(role))
    ? [...ROLE_DEFAULT_PERMISSIONS[role as OperatorRole]]
    : []
}

/** An owner or administrator carries "*" in every record that either process tests. */
export function effectivePermissions(role: unknown, permissions: readonly string[]): string[] {
  return isOwnerAdminRole(role) && !permissions.includes('*') ? ['*', ...permissions] : [...permissions]
}

export function isLoggedOwnerAdmin(operator: MaybeOperator): boolean {
  return Boolean(operator?.id) && (holds(operator, '*') || isOwnerAdminRole(operator?.role))
}

/** Owner, administrator or manager: who may see what the company earns. */
export function canViewManagementFinancials(operator: MaybeOperator): boolean {
  return Boolean(operator?.id) && (holds(operator, '*') || isExactManagementRole(operator?.role?.toLowerCase()))
}

export function canAdministerEmployees(operator: MaybeOperator): boolean {
  return (
    Boolean(operator?.id) && (holds(operator, '*') || holds(operator, 'users') || isExactManagementRole(operator?.role))
  )
}

export function canReadAudit(operator: MaybeOperator): boolean {
  return canAdministerEmployees(operator) || (Boolean(operator?.id) && holds(operator, 'reports'))
}

/** Owners and managers may be logged in on several computers at once; everybody else on one. */
export function operatorAllowsParallelDevices(operator: MaybeOperator): boolean {
  return isOwnerAdminRole(operator?.role) || ['manager', 'gerente'].includes(normalizedRoleName(operator?.role))
}
