/*
 * Sample wording by template family, used by the thumbnails and by the preview wherever the store
 * has no text of its own. The record type demands an entry for each family, so a new family does
 * not compile without its texts.
 */
import type { TemplateFamily } from '../look'

/**
 * `word` and `line` appear in the thumbnail; `kicker` and `title` appear on the cover of the
 * preview.
 */
type Texts = {
  word: string
  line: string
  kicker: string
  title: string
  /**
   * Products are paired with categories by position, so the third product is labelled with the
   * third category. Four fit the four quarters of the demo picture; a fifth would repeat the third
   * quarter.
   */
  categories: readonly string[]
  /**
   * Names must not repeat within a list, since they are used as React keys.
   */
  products: readonly string[]
}

/** What a store of each family shows before it says something of its own. */
export const familyTexts: Record<TemplateFamily, Texts> = {
  fashion: {
    word: 'ATELIÊ',
    line: 'Sua marca. Seu estilo.',
    kicker: 'ESCOLHAS PARA VOCÊ',
    title: 'Sua marca. Seu estilo.',
    categories: ['Novidades', 'Coleção essencial', 'Acessórios', 'Mais procurados'],
    products: ['Camisa de linho', 'Vestido midi', 'Jeans reto', 'Bolsa casual'],
  },
  cellar: {
    word: 'ADEGA',
    line: 'Hoje pede algo especial.',
    kicker: 'ADEGA DELIVERY • 18+',
    title: 'Seu momento. Seu pedido.',
    categories: ['Cervejas', 'Vinhos', 'Sem álcool', 'Conveniência'],
    products: ['Cerveja especial', 'Vinho selecionado', 'Bebida sem álcool', 'Kit para compartilhar'],
  },
  market: {
    word: 'MERCADO',
    line: 'Do mercado para você.',
    kicker: 'DO MERCADO PARA VOCÊ',
    title: 'Sua compra do dia, do seu jeito.',
    categories: ['Hortifruti', 'Mercearia', 'Bebidas', 'Limpeza'],
    products: ['Frutas da estação', 'Compra da semana', 'Café selecionado', 'Essenciais para casa'],
  },
}
