/** The three layouts of the selling screen. */
export const posLayoutModels = [
  { id: 'reference', name: 'Foco', hint: 'Cupom em destaque e uma lista rápida para buscar e vender.' },
  {
    id: 'counter',
    name: 'Painel',
    hint: 'Produtos em blocos com foto lateral e pagamento em uma faixa inferior.',
  },
  {
    id: 'showcase',
    name: 'Galeria',
    hint: 'Padrão do caixa. Fotos, categorias e pedido adaptados ao tamanho da tela.',
  },
] as const

export type PosLayoutModel = (typeof posLayoutModels)[number]['id']

export const posProductDisplayDefaults = {
  productImageSize: 'compact',
  productTextSize: 'normal',
  productActionSize: 'compact',
  showProductCodes: true,
} as const

function posLayoutModel(model: unknown): PosLayoutModel {
  return posLayoutModels.find(({ id }) => id === model)?.id ?? 'showcase'
}

/** Preferences that are older than the gallery start on it, whatever they say. */
export function galleryModel521(preferences: { model?: unknown; galleryDefaultVersion?: unknown }): PosLayoutModel {
  return Number(preferences.galleryDefaultVersion) >= 521 ? posLayoutModel(preferences.model) : 'showcase'
}
