import { X } from 'lucide-react'
import { textOf } from '../../../common/fields'
import { Button } from '../../shell/kit/buttons/Button'
import { Head } from '../../shell/kit/figures/Head'
import { emptySelection, type ProductSelection, setSelection, useReports } from '../store'
import type { Names } from './use-goods'

type ListName =
  'categories' | 'subcategories' | 'collections' | 'genders' | 'sizes' | 'colors' | 'productIds' | 'supplierIds'

/** Each list with how one of its values is read, and what a press on it does. */
const lists: [name: ListName, before: string, title: string][] = [
  ['categories', '', 'Clique para remover a categoria'],
  ['subcategories', '', 'Clique para remover a subcategoria'],
  ['collections', 'Coleção: ', 'Remover coleção'],
  ['genders', 'Público: ', 'Remover público'],
  ['sizes', 'Tamanho: ', 'Remover tamanho'],
  ['colors', 'Cor: ', 'Remover cor'],
  ['productIds', '', 'Clique para remover'],
  ['supplierIds', '', 'Clique para remover'],
]

const counts: [name: ListName, one: string, all: string][] = [
  ['categories', 'categoria(s)', 'Todas as categorias'],
  ['subcategories', 'subcategoria(s)', 'Todas as subcategorias'],
  ['productIds', 'produto(s)', 'Todos os produtos'],
  ['supplierIds', 'fornecedor(es)', 'Todos os fornecedores'],
]

const countsText = (selection: ProductSelection): string =>
  counts.map(([name, one, all]) => (selection[name].length ? `${selection[name].length} ${one}` : all)).join(' • ')

function clear(): void {
  const { groupBy, pageSize, ...all } = emptySelection
  setSelection(all)
}

/** What is chosen now. A press takes it out again. */
export function Chosen({ names }: { names: Names }) {
  const selection = useReports(state => state.selection)
  const chosen = lists.flatMap(([name, before, title]) =>
    [...selection[name]].map(value => ({ name, before, title, value })),
  )
  const wordsOf = (name: ListName, value: string | number): string => {
    if (name === 'productIds') return textOf(names.products.get(Number(value))?.name) || `Produto #${value}`
    if (name === 'supplierIds') return textOf(names.suppliers.get(Number(value))?.name) || `Fornecedor #${value}`
    return String(value)
  }
  return (
    <section aria-label="Seleção atual">
      <Head above="SELEÇÃO ATUAL" title={<small>{countsText(selection)}</small>}>
        <Button look="ghost" onClick={clear}>
          Limpar tudo
        </Button>
      </Head>
      {chosen.length ? (
        <div className="tags">
          {chosen.map(({ name, before, title, value }) => (
            <Button
              key={`${name} ${value}`}
              icon={X}
              title={title}
              onClick={() =>
                setSelection({ [name]: (selection[name] as unknown[]).filter(other => other !== value), page: 1 })
              }
            >
              {before}
              {wordsOf(name, value)}
            </Button>
          ))}
        </div>
      ) : (
        <p className="quiet">Todas as categorias, produtos e fornecedores estão incluídos.</p>
      )}
    </section>
  )
}
