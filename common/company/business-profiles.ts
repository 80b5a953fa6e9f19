/**
 * Gives a company its shop front and a new shop its starting settings, from two separate tables.
 * businessProfileKey turns a stored model into one of the two front keys, which select texts,
 * modes and sections; businessPreset picks a trade's categories, flags and fiscal defaults.
 * Neither lookup fails: an unknown model becomes retail and an unknown segment gets the general
 * preset.
 */
export type BusinessProfileKey = 'retail' | 'delivery'

/** The front of the shop: one of two, whatever the shop sells. */
export const businessProfilePresets = {
  retail: {
    label: 'Loja virtual e varejo',
    category: 'LOJA + PDV',
    description: 'Produtos, variações, estoque, etiquetas, retirada, frete e pagamento online ou na loja.',
    color: '#1267e8',
    front_mode: 'retail',
    front_label: 'Frente de caixa',
    storefront_mode: 'retail',
    vertical: 'retail',
    online_label: 'Loja online',
    online_title: 'Loja online integrada ao estoque',
    online_description: 'Catálogo, retirada, frete, pagamentos, WhatsApp e pedidos em um único módulo.',
    online_sections: ['design', 'commerce', 'payments', 'whatsapp', 'orders'],
    capabilities: [
      'PDV completo',
      'Variações por cor e tamanho',
      'Retirada e frete',
      'Estoque sincronizado',
      'NF-e e NFC-e',
    ],
  },
  delivery: {
    label: 'Delivery, mesas e pedidos',
    category: 'DELIVERY + MESAS',
    description: 'Balcão, mesas, comandas, cozinha, retirada, motoboy por CEP ou raio e pedidos online.',
    color: '#059669',
    front_mode: 'delivery',
    front_label: 'Pedidos e mesas',
    storefront_mode: 'delivery',
    vertical: 'delivery',
    online_label: 'Pedidos online',
    online_title: 'Delivery, mesas e pedidos online',
    online_description: 'Cardápio, motoboy, mesas, pagamentos, WhatsApp e pedidos em um único módulo.',
    online_sections: ['design', 'payments', 'delivery', 'promotions', 'tables', 'whatsapp', 'orders'],
    capabilities: [
      'Mesas e comandas',
      'Pedidos online',
      'Motoboy por CEP ou km',
      'Pagamento local ou online',
      'Cardápio sincronizado',
    ],
  },
} satisfies Record<BusinessProfileKey, object>

/**
 * Both presets have the same fields, so code can read any of them without first telling which
 * preset it holds.
 */
export type BusinessProfilePreset = (typeof businessProfilePresets)[BusinessProfileKey]

/**
 * Accepts just the two current keys: "restaurant" is refused here, although businessProfileKey
 * turns it into delivery.
 */
export const isBusinessProfileKey = (value: unknown): value is BusinessProfileKey =>
  value === 'retail' || value === 'delivery'

/** Companies that were set up when every trade had a model of its own keep its name in their settings. */
export function businessProfileKey(model: unknown): BusinessProfileKey {
  // The comparison is exact: "restaurant" gives delivery, while "fashion", "Delivery" and
  // undefined all give retail.
  return model === 'delivery' || model === 'restaurant' ? 'delivery' : 'retail'
}

export type SegmentPreset = {
  label: string
  categories: readonly string[]
  expiry: boolean
  lots: boolean
  scale: boolean
  service: boolean
  /**
   * Digits kept as text, since a number would lose the leading zero of "07099990"; empty where the
   * trade has no default, as in general.
   */
  defaultNcm: string
  cfop: string
}

/**
 * The presets spread these first and then set their own fields, so the later value wins: pharmacy
 * turns scale back to false, and graphics sets service to true and clears cfop. Spread last, the
 * base would undo such changes.
 */
const food = { expiry: true, lots: true, scale: true, service: false, cfop: '5102' }
const goods = { expiry: false, lots: false, scale: false, service: false, cfop: '5102' }

/** What a new shop of a trade starts with. */
const segmentPresets = {
  market: {
    ...food,
    label: 'Mercado / mercearia',
    categories: ['Mercearia', 'Bebidas', 'Higiene', 'Frios', 'Padaria'],
    defaultNcm: '21069090',
  },
  pharmacy: {
    ...food,
    scale: false,
    label: 'Farmácia / drogaria',
    categories: ['Medicamentos', 'Higiene', 'Dermocosméticos', 'Suplementos'],
    defaultNcm: '30049099',
  },
  produce: {
    ...food,
    label: 'Quitanda / hortifruti',
    categories: ['Frutas', 'Verduras', 'Legumes', 'Grãos'],
    defaultNcm: '07099990',
  },
  clothing: {
    ...goods,
    label: 'Roupas / calçados',
    categories: ['Masculino', 'Feminino', 'Infantil', 'Acessórios'],
    defaultNcm: '61091000',
  },
  restaurant: {
    ...food,
    label: 'Restaurante / lanchonete',
    categories: ['Pratos', 'Bebidas', 'Sobremesas', 'Adicionais'],
    defaultNcm: '21069090',
  },
  bakery: {
    ...food,
    label: 'Padaria',
    categories: ['Padaria', 'Bebidas', 'Encomendas', 'Produção'],
    defaultNcm: '19059090',
  },
  butcher: {
    ...food,
    label: 'Açougue',
    categories: ['Açougue', 'Cortes especiais', 'Encomendas'],
    defaultNcm: '02013000',
  },
  graphics: {
    ...goods,
    service: true,
    label: 'Gráfica',
    categories: ['Impressão', 'Comunicação visual', 'Acabamento', 'Criação'],
    defaultNcm: '',
    cfop: '',
  },
  general: { ...goods, label: 'Comércio geral', categories: ['Produtos', 'Outros'], defaultNcm: '' },
} satisfies Record<string, SegmentPreset>

export function businessPreset(segment: unknown): SegmentPreset {
  const name = String(segment)
  // An own-key check, so that "toString" gets the general preset and not an inherited function. A
  // missing segment becomes the text "undefined" and ends there too. The entry itself is returned,
  // not a copy: changing it would change the preset for later callers.
  return Object.hasOwn(segmentPresets, name)
    ? segmentPresets[name as keyof typeof segmentPresets]
    : segmentPresets.general
}
