import type { EditorMode } from './product'

export type TabId = 'main' | 'application' | 'stock' | 'fiscal' | 'control' | 'catalog'

export type Tab = { id: TabId; title: string; small: string }

const application: Tab = { id: 'application', title: 'Aplicações', small: 'Carros, motos, modelos e anos' }
const catalog: Tab = { id: 'catalog', title: 'Catálogo', small: 'Publicação, canais e estoque' }

/** The parts of the editor, in the order in which a product is usually filled in. */
export function editorTabs({ fashion, autoparts }: EditorMode, canPublish: boolean): Tab[] {
  const tabs: Tab[] =
    fashion && !autoparts
      ? [
          { id: 'main', title: 'Peça e coleção', small: 'Foto, nome e identidade' },
          { id: 'stock', title: 'Variações da peça', small: 'Fotos, estoque, à vista e a prazo' },
          { id: 'fiscal', title: 'Fiscal', small: 'NCM e dados da peça' },
          { id: 'control', title: 'Controle', small: 'Status e disponibilidade' },
        ]
      : [
          { id: 'main', title: autoparts ? 'Peça / serviço' : 'Produto', small: 'Nome, foto e códigos' },
          ...(autoparts ? [application] : []),
          {
            id: 'stock',
            title: 'Preço e estoque',
            small: autoparts ? 'Custo, margem, saldo e promoção' : 'Valores, combo e promoção',
          },
          { id: 'fiscal', title: 'Fiscal simples', small: 'NCM e dados do item' },
          { id: 'control', title: 'Controle', small: 'Validade e disponibilidade' },
        ]
  return canPublish ? [...tabs, catalog] : tabs
}
