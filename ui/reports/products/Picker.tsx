import { useState } from 'react'
import { type Fields, idOf, textOf } from '../../../common/fields'
import { Button } from '../../shell/kit/buttons/Button'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { Tabs } from '../../shell/kit/choices/Tabs'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { setSelection, useReports } from '../store'
import { type Goods, productsIn, suppliersFor } from './goods'

const parts = {
  products: { list: 'productIds', clear: 'Limpar produtos', none: 'Nenhum produto encontrado' },
  suppliers: { list: 'supplierIds', clear: 'Limpar fornecedores', none: 'Nenhum fornecedor encontrado' },
} as const

function supplierName(product: Fields, suppliers: readonly Fields[]): string {
  const id = idOf(product.supplier_id)
  const known = id ? suppliers.find(supplier => idOf(supplier.id) === id) : undefined
  return textOf(product.supplier_name) || textOf(known?.name)
}

/** Product by product, or supplier by supplier: a press adds one, the next takes it out again. */
export function Picker({ first, goods, loading }: { first: 'products' | 'suppliers'; goods: Goods; loading: boolean }) {
  const selection = useReports(state => state.selection)
  const [part, show] = useState(first)
  const { list, clear, none } = parts[part]
  const chosen = selection[list]
  const shown = part === 'products' ? productsIn(goods, selection) : suppliersFor(goods, selection)
  const choose = (ids: number[]) => setSelection({ [list]: ids, page: 1 })
  const hintOf = (entry: Fields): string =>
    part === 'products'
      ? [textOf(entry.category) || 'Sem categoria', supplierName(entry, goods.suppliers)].filter(Boolean).join(' • ')
      : textOf(entry.phone) || textOf(entry.document) || 'Fornecedor cadastrado'
  const tab = (value: typeof part, words: string) => ({
    value,
    label: `${words} ${selection[parts[value].list].length || ''}`.trim(),
  })
  return (
    <section aria-label="Escolher um por um">
      <div className="tools">
        <Tabs
          label="O que escolher"
          value={part}
          onChange={show}
          tabs={[tab('products', 'Produtos'), tab('suppliers', 'Fornecedores')]}
        />
        <Button
          look="ghost"
          disabled={shown.length === 0}
          onClick={() => choose([...new Set([...chosen, ...shown.map(({ id }) => idOf(id))])])}
        >
          Selecionar visíveis
        </Button>
        <Button look="ghost" disabled={chosen.length === 0} onClick={() => choose([])}>
          {clear}
        </Button>
      </div>
      {loading && <small className="quiet">Buscando cadastros...</small>}
      {!loading && shown.length === 0 && <EmptyState title={none} text="Limpe a pesquisa ou confira os cadastros." />}
      <div className="menu goods-options">
        {shown.map(entry => {
          const id = idOf(entry.id)
          const on = chosen.includes(id)
          return (
            <MenuEntry
              key={id}
              small={hintOf(entry)}
              tag={on ? 'Selecionado' : undefined}
              aria-pressed={on}
              onClick={() => choose(on ? chosen.filter(other => other !== id) : [...chosen, id])}
            >
              {textOf(entry.name)}
            </MenuEntry>
          )
        })}
      </div>
    </section>
  )
}
