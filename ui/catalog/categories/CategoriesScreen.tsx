/*
 * Lists categories and subcategories page by page, with search, selection, editing, bulk changes
 * and deletion. The useCategories hook supplies rows, totals and the current query; ask changes
 * part of that query, and load fetches again after something was written. The selection steers the
 * rest: it switches the side panel between summary and actions, changes the next step on offer,
 * and supplies the ids that the bulk and delete dialogs work on. The editor and both dialogs are
 * opened through atHost.
 */
import '../../../assets/styles/office.css'
import '../../../assets/styles/catalog.css'
import { Pencil, Plus, Trash2 } from 'lucide-react'
import { useEffect, useRef, useState } from 'react'
import { currency } from '../../../common/money'
import type { ListedCategory } from '../../../main/records/categories'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { IconButton } from '../../shell/kit/buttons/IconButton'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { moneyText } from '../../shell/kit/fields/money-text'
import { SearchInput } from '../../shell/kit/fields/SearchInput'
import { Head } from '../../shell/kit/figures/Head'
import { Line } from '../../shell/kit/figures/Line'
import { Tag } from '../../shell/kit/figures/Tag'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { type Column, Table } from '../../shell/kit/lists/Table'
import { notify } from '../../shell/kit/notices/notify'
import { useAtHost } from '../../shell/layout/use-at-host'
import { useRun } from '../../shell/use-run'
import { formatQuantity3 } from '../../shell/words/formats'
import { useSearchFocus } from '../../shell/words/use-search-focus'
import { CategoryBulkDialog, CategoryDeleteDialog } from './CategoryDialogs'
import { CategoryEditor } from './CategoryEditor'
import { ColourDot } from './ColourDot'
import { useCategories } from './use-categories'

/**
 * How long typing must rest before the search is sent; Enter and the Pesquisar button do not wait.
 */
const typingPauseMs = 400
const newLabel = 'Nova categoria ou subcategoria'
/**
 * Groups thousands the Brazilian way, so 1234 becomes "1.234"; a missing value counts as 0.
 */
const count = (value: unknown) => Number(value ?? 0).toLocaleString('pt-BR')

/**
 * The quiet line under a name. A subcategory of Bebidas without a description reads "Subcategoria
 * de Bebidas • Sem descrição"; a main category with three children begins with "3
 * subcategoria(s)". An empty description gets the fallback as well as a missing one.
 */
const placeOf = ({ parent_id, parent_name, subcategory_count, description }: ListedCategory) =>
  `${parent_id ? `Subcategoria de ${parent_name ?? 'categoria'}` : `${subcategory_count} subcategoria(s)`} • ${
    description || 'Sem descrição'
  }`

/** How the shop's products are grouped, in two levels. */
export function CategoriesScreen() {
  const categories = useCategories()
  const { rows, choices, total, summary, query, ask, load, loading } = categories
  // What stands in the search box; query.search is what was last asked for. The two differ while
  // somebody is typing.
  const [text, setText] = useState('')
  // Holds ids, not rows. This screen does not empty it when the page or the search changes, only
  // after an action on the selection has succeeded.
  const [selected, setSelected] = useState<ReadonlySet<number>>(new Set())
  // Undefined means closed, 'new' opens the editor without a category, and a row opens it for that
  // category.
  const [editing, setEditing] = useState<ListedCategory | 'new'>()
  // One value for both dialogs, so they can never be open together.
  const [dialog, setDialog] = useState<'bulk' | 'delete'>()
  const { busy, run } = useRun()
  const atHost = useAtHost('Categorias são criadas e alteradas no computador Host.')
  // The one way into the editor for the name, the pencil, the opened row and both buttons for a
  // new category, so the check for the Host computer applies to all of them.
  const edit = (category: ListedCategory | 'new') => atHost(() => setEditing(category))
  // The channel and the dialogs take an array; it is built anew on each render and so always
  // matches the selection.
  const ids = [...selected]
  const search = useRef<HTMLInputElement>(null)
  useSearchFocus([rows, selected], search)

  // Each keystroke clears the timer of the one before, so a word typed without a pause leads to
  // one request. As soon as query.search equals the text, a timer still pending is dropped and
  // none is started, which keeps a search sent with Enter from being repeated.
  useEffect(() => {
    if (text === query.search) return
    const timer = setTimeout(() => ask({ search: text }), typingPauseMs)
    return () => clearTimeout(timer)
  }, [text, query.search, ask])

  // The action name serves twice: as the label of the run and as the source of the flag, where
  // 'activate' gives 1 and 'deactivate' gives 0.
  const activate = (action: 'activate' | 'deactivate') =>
    run(action, async () => {
      await rendererApi.invoke('categories:bulk-update', { ids, changes: { active: Number(action === 'activate') } })
      // Comes after the await: if the call fails, the selection is still there for another try.
      setSelected(new Set())
      notify(action === 'activate' ? 'Categorias ativadas.' : 'Categorias desativadas.')
      // Awaited, so the run does not end before the list has been fetched again.
      await load()
    })

  // Shared by the bulk and delete dialogs once they have succeeded. The selection must go, since
  // after a deletion its ids no longer stand for existing categories. Closing a dialog without
  // finishing does not come through here and keeps the selection.
  function done() {
    setDialog(undefined)
    setSelected(new Set())
    load()
  }

  // Built on each render, because the cells call edit and atHost from that render.
  const columns: Column<ListedCategory>[] = [
    {
      key: 'name',
      label: 'Categoria',
      like: 'Uma categoria',
      // The arrow marks a subcategory; the line beneath it names the parent.
      cell: category => (
        <span className="product-name">
          <ColourDot colour={category.color} />
          <span className="two">
            <button type="button" title="Editar" onClick={() => edit(category)}>
              {category.parent_id ? `↳ ${category.name}` : category.name}
            </button>
            <small className="quiet">{placeOf(category)}</small>
          </span>
        </span>
      ),
    },
    { key: 'products', label: 'Produtos', number: true, cell: ({ product_count }) => count(product_count) },
    { key: 'stock', label: 'Estoque', number: true, cell: ({ stock_quantity }) => formatQuantity3(stock_quantity) },
    {
      key: 'value',
      label: 'Valor de venda',
      number: true,
      cell: ({ stock_sale_value }) => moneyText(stock_sale_value),
    },
    {
      key: 'status',
      label: 'Status',
      // Only an exact 0 counts as deactivated; a category whose flag is missing is shown as
      // active.
      cell: ({ active }) => (active === 0 ? <Tag>Desativada</Tag> : <Tag type="success">Ativa</Tag>),
    },
    {
      key: 'actions',
      label: 'Ações',
      cell: category => (
        <>
          <IconButton icon={Pencil} label="Editar" onClick={() => edit(category)} />
          <IconButton
            icon={Trash2}
            label="Excluir"
            onClick={() =>
              atHost(() => {
                // The delete dialog takes its ids from the selection, so the selection is replaced
                // by this one row first. With five rows ticked, the bin on a sixth deletes just
                // that sixth, and the five ticks are gone. If the dialog is cancelled, this row
                // stays selected.
                setSelected(new Set([category.id]))
                setDialog('delete')
              })
            }
          />
        </>
      ),
    },
  ]
  return (
    <main className="split office">
      <div className="work listing catalog-list">
        <header className="tools">
          <SearchInput
            ref={search}
            label="Pesquisar categoria"
            placeholder="Pesquisar categoria..."
            value={text}
            onChange={setText}
            onKeyDown={event => event.key === 'Enter' && ask({ search: text })}
          />
          <Button look="ghost" onClick={() => ask({ search: text })}>
            Pesquisar
          </Button>
          {ids.length > 0 && <Button icon={Plus} aria-label={newLabel} title={newLabel} onClick={() => edit('new')} />}
        </header>
        <div className="rows categories" aria-busy={loading || undefined}>
          <Table
            columns={columns}
            rows={loading && !rows.length ? undefined : rows}
            rowKey={category => category.id}
            rowName={category => category.name}
            onOpen={category => edit(category)}
            allName="Selecionar esta página"
            selected={selected}
            onSelect={keys => setSelected(keys as Set<number>)}
            empty={
              query.search ? (
                <EmptyState title="Nenhuma categoria encontrada" text="Mude a pesquisa, ou crie a categoria." />
              ) : (
                <EmptyState
                  title="Nenhuma categoria"
                  text="Cadastre a primeira categoria para organizar os produtos."
                />
              )
            }
          />
        </div>
        <footer className="foot">
          <Pagination
            page={query.page}
            pages={Math.max(1, Math.ceil(total / query.pageSize))}
            total={total}
            pageSize={query.pageSize}
            loading={loading}
            onPage={page => ask({ page })}
            onSize={pageSize => ask({ pageSize })}
          />
        </footer>
      </div>
      <section className="aside" aria-label="Categorias">
        {ids.length > 0 ? (
          <>
            <Head title={`${ids.length} selecionada(s)`} />
            <div className="menu">
              <MenuEntry disabled={!!busy} onClick={() => activate('activate')}>
                Ativar
              </MenuEntry>
              <MenuEntry disabled={!!busy} onClick={() => activate('deactivate')}>
                Desativar
              </MenuEntry>
              <MenuEntry className="loss" onClick={() => atHost(() => setDialog('delete'))}>
                Excluir
              </MenuEntry>
            </div>
          </>
        ) : (
          <>
            <Head
              above="ORGANIZAÇÃO DO PDV"
              title="Categorias e subcategorias"
              below="Organize produtos em categoria principal e subcategoria. A mesma estrutura fica disponível nos filtros e relatórios."
            />
            {summary && (
              <dl className="bill">
                <Line name="Categorias / subcategorias" strong>
                  {count(summary.categories + summary.subcategories)}
                </Line>
                <Line name="Produtos ativos" strong>
                  {count(summary.products)}
                </Line>
                <Line name="Itens em estoque" strong>
                  {formatQuantity3(summary.stockQuantity)}
                </Line>
                <Line name="Valor potencial" strong>
                  {currency(summary.stockSaleValue)}
                </Line>
              </dl>
            )}
          </>
        )}
      </section>
      {ids.length > 0 ? (
        <NextStep hint={`${ids.length} categoria(s)`} onClick={() => atHost(() => setDialog('bulk'))}>
          Editar em massa
        </NextStep>
      ) : (
        <NextStep onClick={() => edit('new')}>{newLabel}</NextStep>
      )}

      {editing && (
        <CategoryEditor
          category={editing === 'new' ? undefined : editing}
          choices={choices}
          onClose={() => setEditing(undefined)}
          onSaved={() => {
            // Closes the editor at once and lets the list catch up behind it. Unlike done, it
            // leaves the selection alone, because a saved category keeps its place there.
            setEditing(undefined)
            load()
          }}
        />
      )}
      {dialog === 'bulk' && <CategoryBulkDialog ids={ids} onClose={() => setDialog(undefined)} onDone={done} />}
      {dialog === 'delete' && (
        <CategoryDeleteDialog
          ids={ids}
          known={[...choices, ...rows]}
          choices={choices}
          onClose={() => setDialog(undefined)}
          onDone={done}
        />
      )}
    </main>
  )
}
