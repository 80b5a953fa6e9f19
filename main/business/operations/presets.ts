/**
 * Holds the ready-made operations and finds one by key or by trade. presetOfSegment turns a shop's
 * segment into a preset key, and operationPreset turns a key into the preset itself; both end at
 * custom for a word they do not know. A preset has no id, code or time, which are added when it is
 * stored. The place of an area in its list becomes its sort order then, so a change here shows in
 * operations stored afterwards and leaves the existing ones alone.
 */
export type OperationPreset = {
  name: string
  description: string
  color: string
  icon: string
  /** Each area's name and the categories that it sells, parted by "|"; an empty text is the whole catalog. */
  areas: readonly (readonly [name: string, categories: string])[]
}

/** An area for each category of the same name. */
const alike = (...names: string[]) => names.map(name => [name, name] as const)

/**
 * satisfies checks the entries against the type and still keeps the exact keys, which
 * operationPreset needs for its keyof. The keys are also stored as the template of an operation
 * and used by name in the profile switch, so renaming one means following it there.
 */
export const operationPresets = {
  market: {
    name: 'Mercado',
    description: 'Operação completa para mercados e mercearias.',
    color: '#1463ff',
    icon: 'store',
    areas: alike('Mercearia', 'Bebidas', 'Frios', 'Higiene', 'Padaria', 'Açougue'),
  },
  bakery: {
    name: 'Padaria',
    description: 'Balcão, encomendas, produção e produtos por peso.',
    color: '#d97706',
    icon: 'bread',
    areas: [['Balcão', 'Padaria'], ...alike('Encomendas', 'Produção', 'Bebidas')],
  },
  butcher: {
    name: 'Açougue',
    description: 'Cortes, balança, lotes, validade e encomendas.',
    color: '#dc2626',
    icon: 'beef',
    areas: [['Balcão', 'Açougue'], ...alike('Cortes especiais', 'Encomendas')],
  },
  graphics: {
    name: 'Gráfica',
    description: 'Serviços gráficos, produção, acabamento e entrega.',
    color: '#7c3aed',
    icon: 'printer',
    areas: alike('Impressão', 'Comunicação visual', 'Acabamento', 'Criação'),
  },
  services: {
    name: 'Prestador de serviços',
    description: 'Serviços, cobranças, agenda e acompanhamento.',
    color: '#0891b2',
    icon: 'briefcase',
    areas: alike('Serviços', 'Atendimentos', 'Mensalidades'),
  },
  restaurant: {
    name: 'Alimentação',
    description: 'Balcão, mesas, delivery e produção.',
    color: '#059669',
    icon: 'utensils',
    areas: [['Balcão', 'Pratos'], ...alike('Bebidas', 'Delivery'), ['Cozinha', 'Produção']],
  },
  petshop: {
    name: 'Pet shop',
    description: 'Tutores, pets, banho e tosa, agenda, produtos e pacotes.',
    color: '#8b5cf6',
    icon: 'dog',
    areas: [
      ['Agenda', ''],
      ['Banho e tosa', 'Serviços'],
      ['Loja', 'Produtos'],
      ['Pacotes', 'Pacotes'],
    ],
  },
  clothing: {
    name: 'Moda e roupas',
    description: 'Produtos com cores, tamanhos, variações, etiquetas e loja online.',
    color: '#a855f7',
    icon: 'shirt',
    areas: [['Loja', ''], ...alike('Masculino', 'Feminino', 'Infantil', 'Acessórios')],
  },
  pharmacy: {
    name: 'Farmácia',
    description: 'Lotes, validade, estoque, balcão e catálogo inteligente.',
    color: '#0ea5e9',
    icon: 'pill',
    areas: [['Balcão', ''], ...alike('Medicamentos', 'Higiene', 'Dermocosméticos')],
  },
  showcase: {
    name: 'Mostruário e atendimento',
    description: 'Catálogo visual, contatos, atendimento e WhatsApp.',
    color: '#f59e0b',
    icon: 'palette',
    areas: [
      ['Mostruário', ''],
      ['Contatos', ''],
      ['Atendimentos', ''],
    ],
  },
  custom: {
    name: 'Operação personalizada',
    description: 'Crie áreas e fluxos para qualquer atividade.',
    color: '#334155',
    icon: 'layers',
    areas: [['Principal', '']],
  },
} satisfies Record<string, OperationPreset>

/**
 * hasOwn keeps inherited names out: "toString" would otherwise find a function of Object.prototype
 * in place of a preset.
 */
export const operationPreset = (key: string): OperationPreset =>
  Object.hasOwn(operationPresets, key)
    ? operationPresets[key as keyof typeof operationPresets]
    : operationPresets.custom

/**
 * Goes from segment to preset key, and the two need not agree: "pharmacy" and "produce" both begin
 * with the market. A segment that is not listed, such as "clothing" or "general", begins with
 * custom and its one area "Principal".
 */
const seeds: Record<string, string> = {
  market: 'market',
  pharmacy: 'market',
  produce: 'market',
  restaurant: 'restaurant',
  services: 'services',
  bakery: 'bakery',
  butcher: 'butcher',
  graphics: 'graphics',
}

/** What a shop of a trade begins with. */
export const presetOfSegment = (segment: string): string => (Object.hasOwn(seeds, segment) ? seeds[segment]! : 'custom')
