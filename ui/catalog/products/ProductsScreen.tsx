/*
 * Joins the catalog's search, filters, table, side column and dialogs into one screen and holds
 * the state they share. `list` owns the query and the loaded page; this component owns the marked
 * ids, the chosen id and the open window. Changes flow through `list.ask` or `list.load`, and the
 * new rows then reach the table and the side column. Marks outlive a change of page because they
 * are kept as ids, while the chosen product is looked up among the loaded rows. Operator rights
 * and the kind of shop decide which tools and texts appear.
 */
import '../../../assets/styles/office.css'
import '../../../assets/styles/catalog.css'
import { Ellipsis, Plus } from 'lucide-react'
import { useCallback, useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { operatorCan } from '../../../common/people/roles'
import { LabelStudio } from '../../labels/LabelStudio'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { type MenuItem, PopupMenu } from '../../shell/kit/choices/PopupMenu'
import { PinAuthorizationDialog } from '../../shell/kit/dialogs/PinAuthorizationDialog'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { useListKeys, usePageKeys } from '../../shell/kit/lists/use-list-keys'
import { notify } from '../../shell/kit/notices/notify'
import { isAdministrator, isManagement } from '../../shell/layout/access'
import { useScreenOpen, useShell } from '../../shell/layout/shell'
import { useRun } from '../../shell/use-run'
import { useSearchFocus } from '../../shell/words/use-search-focus'
import { BulkStockEntryDialog } from '../../stock/entry/BulkStockEntryDialog'
import { ProductTransactionsDialog } from '../../stock/transactions/ProductTransactionsDialog'
import { CatalogRefreshDialog } from '../barcode/CatalogRefreshDialog'
import { ProductEditor } from '../editor/ProductEditor'
import { useImport } from '../import/use-import'
import { ChosenProduct } from './ChosenProduct'
import { ExpiryStrip } from './ExpiryStrip'
import { selectionRequest } from './filters'
import { InvoiceFilter } from './InvoiceFilter'
import { MarkedProducts } from './MarkedProducts'
import { NothingChosen } from './NothingChosen'
import { CodeConflicts, ProductFilters, StockAlerts } from './ProductFilters'
import { ProductSearch } from './ProductSearch'
import { ProductSheetDialog } from './ProductSheetDialog'
import { ProductTable } from './ProductTable'
import { BulkEditDialog } from './tools/BulkEditDialog'
import { BulkFractionDialog } from './tools/BulkFractionDialog'
import { CodeSheetDialog, firstCodeSheet } from './tools/CodeSheetDialog'
import { useBatches } from './tools/use-batches'
import { useProductActions } from './tools/use-product-actions'
import { useLinks } from './use-links'
import { useOpenProduct } from './use-open-product'
import { type ListedProduct, useProductList } from './use-product-list'

/**
 * One value holds the open window, so two of these never stand open together. Transactions carry
 * their product along because they concern one line, not the marked ids.
 */
type Window =
  | { kind: 'boxes-on' | 'boxes-off' | 'edit' | 'codes' | 'refresh' | 'labels' | 'stock' }
  | { kind: 'transactions'; product: ListedProduct }

/** The shop's catalog: find a product, change it, and all that is done to many at once. */
export function ProductsScreen() {
  const { operator, vertical, managedTerminal } = useShell('operator', 'vertical', 'managedTerminal')
  const mode = { fashion: vertical.frontMode === 'fashion', autoparts: vertical.autoparts }
  const list = useProductList()
  // Comes after `list`, which it is given, and before the actions, batches and links, which are
  // handed its `open`.
  const editor = useOpenProduct(mode, list)
  const [selected, select] = useState<ReadonlySet<number>>(new Set())
  // 0 means that no product is chosen; it is looked up like an id and is expected to match no row.
  const [chosenId, choose] = useState(0)
  const { busy: selecting, run } = useRun()
  const [invoices, showInvoices] = useState(false)
  const [window, setWindow] = useState<Window>()
  // Kept here and not in the dialog, which is unmounted on closing, so the choices are still there
  // when it opens again.
  const [codeSheet, setCodeSheet] = useState(firstCodeSheet)
  // Shared by the search field, the list keys, the focus hook and the links, which all need to
  // reach the same input.
  const search = useRef<HTMLInputElement>(null)
  const navigate = useNavigate()
  const suppliers = useScreenOpen('/fornecedores')

  // Copies the ids into a new Set, so arrays and sets are both accepted and the caller's
  // collection is never held as state. The empty dependency list keeps the function the same
  // between renders.
  const selectIds = useCallback((ids: Iterable<number>) => select(new Set(ids)), [])
  const actions = useProductActions(list, { ids: selected, select: selectIds }, id => editor.open(id, true))
  const batches = useBatches(list, editor.open)
  // Runs after an import: the marks are dropped and the list is read from page 1, as the old page
  // may no longer hold the same products.
  const sheets = useImport(async () => {
    selectIds([])
    await list.load({ query: { page: 1 } })
  })
  // 101 products at 50 a page give 3 pages. An empty list still counts as one page, so page 1
  // stays within range.
  const pages = Math.max(1, Math.ceil(list.total / list.query.pageSize))
  usePageKeys(list.query.page, pages, page => list.ask({ page }))
  // Enter has led from the search to a line: there Escape begins anew, too.
  useListKeys({
    search,
    onClear() {
      search.current?.focus()
      // Asks only when there is a search to remove, which saves a reload when Escape is pressed on
      // an unsearched list.
      if (list.query.search) list.ask({ search: '' })
    },
  })
  // The wizard is reduced to a yes or no, so that a newly created element does not look like a
  // change when the wizard merely stays open.
  useSearchFocus([list.rows, selected, chosenId, !!sheets.wizard], search)
  // Depends on `editor.close` alone rather than on the whole `editor` object, so other changes in
  // the editor's state do not make a new callback.
  const openInvoice = useCallback(
    (id: number) => {
      // The editor is closed before the route changes, since the invoice can be opened from inside
      // it.
      editor.close()
      navigate(`/fornecedores?entrada=notas&nota=${id}`)
    },
    [editor.close, navigate],
  )
  useLinks({
    search,
    list,
    open: editor.open,
    // A link can ask for labels of given products. They replace the current marks, because the
    // label window takes its ids from the selection.
    label(ids) {
      selectIds(ids)
      setWindow({ kind: 'labels' })
    },
  })

  const selectAll = () =>
    run('select', async () => {
      // Asks for the ids of the whole query, not of the loaded page: with 340 products found and
      // 50 on the page, 340 are marked.
      const ids = await rendererApi.invoke('products:list-ids', selectionRequest(list.query))
      // Replaces earlier marks, so products marked under another filter are dropped unless this
      // query finds them too.
      selectIds(ids)
      // Counts the ids received, which may differ from `list.total` if the catalog has changed
      // since the page was loaded.
      notify(`${ids.length} produto(s) selecionado(s).`)
    })

  const enterInvoice = () => navigate('/fornecedores?entrada=nota')
  // Returns a handler instead of setting the window at once, so `open('edit')` can be written in
  // the markup without changing state during rendering. Kinds that need a product or a yes or no
  // are set by their own callbacks.
  const open = (kind: 'edit' | 'codes' | 'refresh' | 'labels' | 'stock') => () => setWindow({ kind })
  // Tools that depend on a right or on the suppliers screen are spread in from an array of one or
  // none, so they are absent rather than disabled. Labels need marked products, whereas mass
  // editing also accepts a category filter without any mark.
  const tools: MenuItem[] = [
    {
      label: selecting ? 'Selecionando...' : `Selecionar todos os ${list.total}`,
      disabled: !list.total || !!selecting,
      onPress: selectAll,
    },
    ...(isAdministrator(operator) ? [{ label: 'Atualizar nomes e fotos', onPress: open('refresh') }] : []),
    ...(suppliers ? [{ label: 'Entrada por nota', onPress: enterInvoice }] : []),
    {
      label: sheets.busy ? 'Aguarde...' : sheets.isRunning ? 'Ver importação' : 'Importar',
      disabled: sheets.busy,
      onPress: sheets.open,
    },
    { label: 'Exportar', disabled: sheets.busy, onPress: sheets.exportAll },
    { label: 'Lista de códigos', onPress: open('codes') },
    { label: 'Etiquetas', disabled: !selected.size, onPress: open('labels') },
    ...(operatorCan(operator, 'stock_entry') ? [{ label: 'Entrada de estoque', onPress: open('stock') }] : []),
    {
      label: 'Editar em massa',
      disabled: !!actions.running || !(selected.size || list.query.category),
      onPress: open('edit'),
    },
  ]
  // Names of the top categories for mass editing, deactivated ones included; the code list further
  // down filters its own and leaves those out.
  const categoryNames = list.categories.filter(({ parent_id }) => !parent_id).map(({ name }) => name)
  // Undefined when the chosen product is not on the loaded page, and the column then falls back to
  // the introduction. The id is kept, so the product shows again once its row is back.
  const chosen = list.rows?.find(({ id }) => id === chosenId)
  // An array for the dialogs, in the order in which the ids entered the set.
  const ids = [...selected]
  const newLabel = mode.fashion ? 'Nova peça' : 'Novo produto'
  const closeWindow = () => setWindow(undefined)
  // Used by the dialogs that change many products. The marks go because the work on them is done,
  // and the promise of the reload is returned so that the caller can wait for it.
  const changedMany = () => {
    closeWindow()
    selectIds([])
    return list.load()
  }
  // The side column has a fixed precedence: invoices, then marked products, then the chosen one,
  // then the introduction. A chosen product therefore stays hidden while anything is marked. Its
  // `key` is the product's id, so moving to another line mounts a fresh column and no state of the
  // previous product lingers. The main button follows the marks as well: mass editing while there
  // are some, a new product otherwise.
  return (
    <main className="split office">
      <div className="work listing catalog-list" data-tour="product-management">
        <ProductSearch list={list} field={search}>
          <ProductFilters list={list} invoices={invoices} onInvoices={showInvoices} />
          {selected.size > 0 && (
            <Button icon={Plus} aria-label={newLabel} title={newLabel} onClick={() => editor.open(0)}>
              <span data-extra>{newLabel}</span>
            </Button>
          )}
          <PopupMenu icon={Ellipsis} label="Ferramentas do catálogo" items={tools} />
        </ProductSearch>
        <CodeConflicts list={list} />
        <ProductTable
          list={list}
          selected={selected}
          onSelect={ids => {
            select(ids)
            // Invoices take precedence in the column, so without this the actions for the marked
            // products would stay hidden behind them.
            showInvoices(false)
          }}
          chosen={chosenId}
          onChoose={product => {
            choose(product.id)
            // Same reason as for marking: the chosen product could not appear while the invoices
            // are shown.
            showInvoices(false)
          }}
          onEdit={editor.open}
          onCode={code => {
            // Focus moves to the search field first, so a further code is read there and not on
            // the line. The question is then asked directly, without the pause that typing has,
            // and the field takes over the new text from the query.
            search.current?.focus()
            list.ask({ search: code })
          }}
        >
          <p className="tools">
            <Button disabled={sheets.busy} onClick={sheets.open}>
              {sheets.isRunning ? 'Ver importação' : 'Importar planilha'}
            </Button>
            {suppliers && <Button onClick={enterInvoice}>Entrada por nota</Button>}
          </p>
        </ProductTable>
        <footer className="foot">
          <Pagination
            page={list.query.page}
            pages={pages}
            total={list.total}
            pageSize={list.query.pageSize}
            loading={list.loading && !list.rows}
            onPage={page => list.ask({ page })}
            onSize={pageSize => list.ask({ pageSize })}
          />
        </footer>
      </div>
      {invoices ? (
        <InvoiceFilter list={list} onOpenInvoice={openInvoice} />
      ) : selected.size > 0 ? (
        <MarkedProducts
          count={selected.size}
          actions={actions}
          onBoxes={enable => setWindow({ kind: enable ? 'boxes-on' : 'boxes-off' })}
          onLabels={open('labels')}
          onClear={() => selectIds([])}
        />
      ) : chosen ? (
        <ChosenProduct
          key={chosen.id}
          product={chosen}
          suppliers={list.suppliers}
          actions={actions}
          showsTransactions={isManagement(operator) && !managedTerminal}
          onEdit={editor.open}
          onOpenInvoice={openInvoice}
          onBatches={batches.open}
          onTransactions={product => setWindow({ kind: 'transactions', product })}
        />
      ) : (
        <NothingChosen fashion={mode.fashion}>
          <StockAlerts list={list} />
          {list.expiry && <ExpiryStrip expiry={list.expiry} onOpen={batches.openExpiry} />}
        </NothingChosen>
      )}
      {selected.size > 0 ? (
        <NextStep disabled={!!actions.running} hint={`${selected.size} produto(s)`} onClick={open('edit')}>
          Editar em massa
        </NextStep>
      ) : (
        <NextStep data-tour="product-add" hint="bipe ou digite o código de barras" onClick={() => editor.open(0)}>
          {newLabel}
        </NextStep>
      )}

      {editor.product && (
        <ProductEditor
          loaded={editor.product}
          mode={mode}
          categories={list.categories}
          canPublish={!managedTerminal}
          onClose={editor.close}
          onSaved={(row, left) => {
            // The saved product becomes the chosen one, so a new product stands in the side column
            // if its row is on the loaded page and nothing is marked.
            choose(row.id)
            // The result goes back to the editor, which can wait for what follows the saving.
            return editor.saved(row, left)
          }}
          onOpenInvoice={openInvoice}
          onOpenOther={editor.open}
        />
      )}
      {editor.sheet && <ProductSheetDialog product={editor.sheet} onClose={editor.closeSheet} />}
      {(window?.kind === 'boxes-on' || window?.kind === 'boxes-off') && (
        <BulkFractionDialog enable={window.kind === 'boxes-on'} ids={ids} onClose={closeWindow} onSaved={changedMany} />
      )}
      {window?.kind === 'edit' && (
        <BulkEditDialog
          ids={ids}
          category={list.query.category}
          categories={categoryNames}
          onClose={closeWindow}
          onSaved={changedMany}
        />
      )}
      {window?.kind === 'codes' && (
        <CodeSheetDialog
          choices={codeSheet}
          onChange={setCodeSheet}
          selected={ids}
          categories={list.categories
            .filter(({ parent_id, active }) => !parent_id && active !== 0)
            .map(({ name }) => name)}
          onClose={closeWindow}
        />
      )}
      {window?.kind === 'refresh' && (
        <CatalogRefreshDialog ids={ids} onClose={closeWindow} onApplied={() => list.load()} />
      )}
      {window?.kind === 'labels' && <LabelStudio ids={ids} onClose={closeWindow} />}
      {window?.kind === 'stock' && (
        <BulkStockEntryDialog onClose={closeWindow} onSaved={() => list.load({ query: { page: 1 } })} />
      )}
      {window?.kind === 'transactions' && <ProductTransactionsDialog product={window.product} onClose={closeWindow} />}
      {batches.dialog}
      {actions.deletion && (
        <PinAuthorizationDialog
          title={`Excluir ${actions.deletion.ids.length} produto(s)`}
          description="Os produtos selecionados serão removidos do catálogo, das pesquisas, do estoque e do Frente de Caixa. Vendas e documentos fiscais antigos continuarão preservados internamente e não farão o produto reaparecer."
          reasonLabel="Motivo da exclusão"
          confirmLabel="Excluir produtos"
          danger
          onClose={actions.forgetDeletion}
          onConfirm={actions.remove}
        />
      )}
      {sheets.wizard}
    </main>
  )
}
