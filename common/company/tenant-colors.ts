/** The six colours from which a company's look is made, in the order in which they are offered. */
export const tenantColorFields = [
  {
    key: 'tenant_primary_color',
    field: 'primaryColor',
    fallback: '#075bff',
    label: 'Principal',
    hint: 'Botões principais e seleção',
  },
  {
    key: 'tenant_secondary_color',
    field: 'secondaryColor',
    fallback: '#00875f',
    label: 'Pagamentos',
    hint: 'Atalhos de pagamento e ações complementares',
  },
  {
    key: 'tenant_accent_color',
    field: 'accentColor',
    fallback: '#f59e0b',
    label: 'Destaques',
    hint: 'Marcadores e detalhes do catálogo',
  },
  {
    key: 'tenant_surface_color',
    field: 'surfaceColor',
    fallback: '#f3f8fc',
    label: 'Fundo da aplicação',
    hint: 'Área ao redor dos cartões',
  },
  {
    key: 'tenant_panel_color',
    field: 'panelColor',
    fallback: '#ffffff',
    label: 'Cartões e campos',
    hint: 'Painéis, formulários e cupom',
  },
  {
    key: 'tenant_menu_color',
    field: 'menuColor',
    fallback: '#ffffff',
    label: 'Menu lateral',
    hint: 'Navegação e identidade da loja',
  },
] as const

export type TenantColorKey = (typeof tenantColorFields)[number]['key']
export type TenantColors = Record<TenantColorKey, string>

export const defaultTenantColors = Object.fromEntries(
  tenantColorFields.map(({ key, fallback }) => [key, fallback]),
) as TenantColors

/** With what a new company begins: only where a colour is missing does a palette take its own default for it. */
export const firstTenantColors: TenantColors = { ...defaultTenantColors, tenant_secondary_color: '#00a979' }

export const isHexColor = (text: unknown): text is string =>
  typeof text === 'string' && /^#(?:[0-9a-f]{3}|[0-9a-f]{6})$/i.test(text)

/** "#rrggbb" in small letters; "#abc" stands for "#aabbcc". */
export function normalizeHexColor(value: unknown, fallback: string = defaultTenantColors.tenant_primary_color): string {
  const text = String(value ?? '').trim()
  if (!isHexColor(text)) return fallback
  return (text.length === 4 ? text.replace(/[0-9a-f]/gi, '$&$&') : text).toLowerCase()
}

/** All six from settings or from a branding record; what is missing or no colour takes its default. */
export function normalizeTenantColors(record: Readonly<Record<string, unknown>>): TenantColors {
  return Object.fromEntries(
    tenantColorFields.map(({ key, field, fallback }) => [
      key,
      normalizeHexColor(record[key] || record[field], fallback),
    ]),
  ) as TenantColors
}
