type Field = {
  label: string
  /** How a cell becomes a value; 'own' has a rule of its own, 'grouping' only tells sizes and colours of one model. */
  kind: 'text' | 'number' | 'flag' | 'own' | 'grouping'
  /** Sales, deliveries and doses change it. An exported sheet notes what it says of it: that alone is no news later on. */
  moves?: true
}

/** What a spreadsheet may say about a product, in the order of the exported sheet. */
export const sheetFields = {
  name: { label: 'Nome do produto', kind: 'own' },
  sku: { label: 'Código interno / SKU', kind: 'own' },
  barcode: { label: 'Código de barras / GTIN', kind: 'own' },
  model_reference: { label: 'Referência do modelo', kind: 'grouping' },
  category: { label: 'Categoria / família', kind: 'own' },
  subcategory: { label: 'Subcategoria', kind: 'own' },
  brand: { label: 'Marca', kind: 'own' },
  location: { label: 'Localização', kind: 'text' },
  fashion_collection: { label: 'Coleção de moda', kind: 'text' },
  fashion_gender: { label: 'Gênero / público', kind: 'text' },
  fashion_season: { label: 'Temporada', kind: 'text' },
  fashion_style: { label: 'Estilo / linha', kind: 'text' },
  supplier_name: { label: 'Fornecedor', kind: 'own', moves: true },
  unit: { label: 'Unidade de medida', kind: 'own' },
  product_type: { label: 'Tipo do produto (produto/peso/metro/serviço)', kind: 'own' },
  fiscal_item_type: { label: 'Tipo fiscal do item (mercadoria/serviço)', kind: 'own' },
  cost: { label: 'Custo', kind: 'own', moves: true },
  price: { label: 'Preço de venda', kind: 'own' },
  stock: { label: 'Estoque atual', kind: 'own', moves: true },
  min_stock: { label: 'Estoque mínimo', kind: 'own' },
  max_stock: { label: 'Estoque ideal / máximo', kind: 'own' },
  margin_percent: { label: 'Margem de lucro (%)', kind: 'number', moves: true },
  quantity_price_enabled: { label: 'Preço por quantidade ativo', kind: 'flag' },
  quantity_price_min: { label: 'Quantidade mínima para preço especial', kind: 'number' },
  quantity_price_mode: { label: 'Tipo do preço por quantidade', kind: 'own' },
  quantity_price_value: { label: 'Valor do preço por quantidade', kind: 'number' },
  promotion_enabled: { label: 'Promoção ativa', kind: 'flag' },
  promotion_price: { label: 'Preço promocional', kind: 'number' },
  promotion_start: { label: 'Início da promoção', kind: 'text' },
  promotion_end: { label: 'Fim da promoção', kind: 'text' },
  expiration_date: { label: 'Validade principal', kind: 'text', moves: true },
  expiry_tracking: { label: 'Controlar validade', kind: 'flag' },
  lot_control: { label: 'Controlar lote', kind: 'flag' },
  default_shelf_life_days: { label: 'Validade padrão em dias', kind: 'number' },
  ncm: { label: 'NCM', kind: 'own' },
  cest: { label: 'CEST (quando aplicável)', kind: 'own' },
  cfop: { label: 'CFOP manual', kind: 'own' },
  cfop_same_state: { label: 'CFOP dentro do estado', kind: 'own' },
  cfop_other_state: { label: 'CFOP fora do estado', kind: 'own' },
  csosn: { label: 'CSOSN', kind: 'own' },
  cst: { label: 'CST ICMS', kind: 'own' },
  origin: { label: 'Origem da mercadoria', kind: 'own' },
  tax_rate: { label: 'Alíquota padrão (%)', kind: 'own' },
  merchandise_source: { label: 'Mercadoria própria/terceiros', kind: 'own' },
  cfop_mode: { label: 'Modo do CFOP (auto/manual)', kind: 'own' },
  ibs_cbs_enabled: { label: 'IBS/CBS habilitado', kind: 'own' },
  ibs_cbs_cst: { label: 'CST IBS/CBS', kind: 'own' },
  ibs_cbs_class: { label: 'Classificação IBS/CBS', kind: 'own' },
  ibs_uf_rate: { label: 'Alíquota IBS UF (%)', kind: 'own' },
  ibs_mun_rate: { label: 'Alíquota IBS Município (%)', kind: 'own' },
  cbs_rate: { label: 'Alíquota CBS (%)', kind: 'own' },
  service_list_code: { label: 'Item da lista de serviços', kind: 'text' },
  service_municipal_code: { label: 'Código municipal do serviço', kind: 'text' },
  service_cnae: { label: 'CNAE do serviço', kind: 'text' },
  service_city_code: { label: 'Código IBGE do município', kind: 'text' },
  service_iss_rate: { label: 'Alíquota ISS (%)', kind: 'number' },
  service_iss_withheld: { label: 'ISS retido', kind: 'flag' },
  service_taxation_nature: { label: 'Natureza da tributação do serviço', kind: 'text' },
  service_description: { label: 'Descrição fiscal do serviço', kind: 'text' },
  scale_code: { label: 'Código da balança', kind: 'text' },
  scale_label_value_type: { label: 'Leitura da etiqueta da balança', kind: 'text' },
  fraction_sale_enabled: { label: 'Venda fracionada ativa', kind: 'flag' },
  package_quantity: { label: 'Quantidade / quilagem da embalagem', kind: 'number' },
  package_cost: { label: 'Custo total do saco / pacote', kind: 'own' },
  package_unit: { label: 'Unidade do conteúdo', kind: 'text' },
  sale_package_unit: { label: 'Nome da embalagem (SC/CX/PCT)', kind: 'text' },
  sale_unit_price: { label: 'Preço por kg / unidade avulsa', kind: 'number' },
  sale_package_price: { label: 'Preço do saco / pacote fechado', kind: 'number' },
  sale_unit_barcode: { label: 'Barras do conteúdo avulso', kind: 'text' },
  sale_package_barcode: { label: 'Barras da embalagem fechada', kind: 'text' },
  stock_in_use: { label: 'Estoque em uso', kind: 'number', moves: true },
  storefront_published: { label: 'Publicado no catálogo online', kind: 'flag' },
  storefront_billing_type: { label: 'Cobrança no catálogo', kind: 'text' },
  storefront_description: { label: 'Descrição no catálogo', kind: 'text' },
  storefront_featured: { label: 'Destaque no catálogo', kind: 'flag' },
  storefront_allow_backorder: { label: 'Permitir venda sem estoque no catálogo', kind: 'flag' },
  storefront_sort_order: { label: 'Ordem no catálogo', kind: 'number' },
  storefront_badge: { label: 'Selo do catálogo', kind: 'text' },
  shipping_weight_kg: { label: 'Peso para envio (kg)', kind: 'number' },
  shipping_width_cm: { label: 'Largura para envio (cm)', kind: 'number' },
  shipping_height_cm: { label: 'Altura para envio (cm)', kind: 'number' },
  shipping_length_cm: { label: 'Comprimento para envio (cm)', kind: 'number' },
  service_duration_minutes: { label: 'Duração do serviço (minutos)', kind: 'number' },
  requires_appointment: { label: 'Exige agendamento', kind: 'flag' },
  appointment_deposit_percent: { label: 'Sinal do agendamento (%)', kind: 'number' },
  active: { label: 'Ativo', kind: 'own' },
  favorite: { label: 'Favorito', kind: 'flag' },
  image_path: { label: 'Foto / imagem', kind: 'own' },
  notes: { label: 'Observações', kind: 'own' },
  variant_name: { label: 'Nome da variação', kind: 'own' },
  variant_sku: { label: 'SKU da variação', kind: 'own' },
  variant_barcode: { label: 'Barras da variação', kind: 'own' },
  variant_image_path: { label: 'Foto da variação', kind: 'own' },
  variant_attributes: { label: 'Atributos da variação (JSON)', kind: 'own' },
  variant_size: { label: 'Tamanho da variação', kind: 'own' },
  variant_color: { label: 'Cor da variação', kind: 'own' },
  variant_cost: { label: 'Custo da variação', kind: 'own', moves: true },
  variant_price: { label: 'Preço da variação', kind: 'own' },
  variant_stock: { label: 'Estoque da variação', kind: 'own', moves: true },
  variant_min_stock: { label: 'Estoque mínimo da variação', kind: 'own' },
  variant_quantity_price_override: { label: 'Preço por quantidade próprio da variação', kind: 'own' },
  variant_quantity_price_enabled: { label: 'Preço por quantidade ativo na variação', kind: 'own' },
  variant_quantity_price_min: { label: 'Quantidade mínima da variação', kind: 'own' },
  variant_quantity_price_mode: { label: 'Tipo do preço por quantidade da variação', kind: 'own' },
  variant_quantity_price_value: { label: 'Valor por quantidade da variação', kind: 'own' },
  variant_active: { label: 'Variação ativa', kind: 'own' },
} as const satisfies Record<string, Field>

export type ImportField = keyof typeof sheetFields

export const importFields = Object.keys(sheetFields) as ImportField[]

/** What changes without anybody editing the product. */
export const movingFields = importFields.filter(field => 'moves' in sheetFields[field])

type OfKind<Kind> = { [F in ImportField]: (typeof sheetFields)[F]['kind'] extends Kind ? F : never }[ImportField]

export const fieldsOfKind = <Kind extends Field['kind']>(kind: Kind) =>
  importFields.filter((field): field is OfKind<Kind> => sheetFields[field].kind === kind)

/** Titles that nobody else writes so: "Categoria / família". */
export const exportedTitles: ReadonlySet<string> = new Set(
  importFields.map(field => sheetFields[field].label).filter(label => /[/(]/.test(label)),
)

/** The field table as the import's screens show it. */
export const PRODUCT_IMPORT_FIELDS = importFields.map(key => ({
  key,
  label: sheetFields[key].label as string,
  required: key === 'name',
}))
