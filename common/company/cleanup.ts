/** What must be typed, sign by sign, before each kind of cleanup. */
export const cleanupPhrases = {
  selected_data: 'APAGAR SELECIONADOS',
  all_products: 'APAGAR PRODUTOS',
  all_customers: 'APAGAR CLIENTES',
  sales_period: 'APAGAR VENDAS',
  all_data: 'APAGAR TUDO',
} as const

export type CleanupAction = keyof typeof cleanupPhrases

/** In the order in which they are removed. */
export const cleanupScopes = ['sales', 'fiscal', 'products', 'customers', 'suppliers'] as const

export type CleanupScope = (typeof cleanupScopes)[number]
