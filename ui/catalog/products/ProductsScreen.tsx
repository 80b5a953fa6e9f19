import '../../../assets/styles/office.css'
import '../../../assets/styles/catalog.css'
import { Ellipsis, Plus } from 'lucide-react'
import { useCallback, useEffect, useRef, useState } from 'react'
import { useNavigate, useSearchParams } from 'react-router'
import { operatorCan } from '../../../common/people/roles'
import { rendererApi } from '../../shell/client'
import { errorMessage } from '../../shell/error-message'
import { Button } from '../../shell/kit/buttons/Button'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { type MenuItem, PopupMenu } from '../../shell/kit/choices/PopupMenu'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { PinAuthorizationDialog } from '../../shell/kit/dialogs/PinAuthorizationDialog'
import { Head } from '../../shell/kit/figures/Head'
import { EmptyState } from '../../shell/kit/lists/EmptyState'
import { Pagination } from '../../shell/kit/lists/Pagination'
import { notify } from '../../shell/kit/notices/notify'
import { isManagement } from '../../shell/layout/access'
import { useShell } from '../../shell/layout/shell'
import { CatalogRefreshDialog } from '../barcode/CatalogRefreshDialog'
import { ProductEditor } from '../editor/ProductEditor'
import { useImport } from '../import/use-import'
import { askLater, BulkStockEntryDialog, type ExpiryRow, LabelStudio, ProductTransactionsDialog } from '../later'
import { ChosenProduct } from './ChosenProduct'
import { ExpiryStrip } from './ExpiryStrip'
import { selectionRequest } from './filters'
import { MarkedProducts } from './MarkedProducts'
import { ProductFilters } from './ProductFilters'
import { ProductSearch } from './ProductSearch'
import { ProductSheetDialog } from './ProductSheetDialog'
import { ProductTable } from './ProductTable'
import { BulkEditDialog } from './tools/BulkEditDialog'
import { BulkFractionDialog } from './tools/BulkFractionDialog'
import { CodeSheetDialog, firstCodeSheet } from './tools/CodeSheetDialog'
import { ProductBatchesDialog } from './tools/ProductBatchesDialog'
import { useProductActions } from './tools/use-product-actions'
import { useOpenProduct } from './use-open-product'
import { usePageKeys } from './use-page-keys'
import { type ListedProduct, useProductList } from './use-product-list'

type Window =
  | { kind: 'boxes-on' | 'boxes-off' | 'edit' | 'codes' | 'refresh' | 'labels' | 'stock' }
  | { kind: 'transactions'; product: ListedProduct }
  | { kind: 'batches'; product: ListedProduct; batches: Awaited<ReturnType<typeof batchesOf>>; lot?: number }

const batchesOf = (productId: number) => askLater('product:batches:list', { productId })

/** The shop's catalog: find a product, change it, and all that is done to many at once. */
export function ProductsScreen() {
  const { operator, vertical, managedTerminal } = useShell('operator', 'vertical', 'managedTerminal')
  const mode = { fashion: vertical.frontMode === 'fashion', autoparts: vertical.autoparts }
  const list = useProductList()
  const editor = useOpenProduct(mode, list)
  const [selected, select] = useState<ReadonlySet<number>>(new Set())
  const [chosenId, choose] = useState(0)
  const [selecting, setSelecting] = useState(false)
  const [window, setWindow] = useState<Window>()
  const [codeSheet, setCodeSheet] = useState(firstCodeSheet)
  const search = useRef<HTMLInputElement>(null)
  const navigate = useNavigate()

  const selectIds = useCallback((ids: Iterable<number>) => select(new Set(ids)), [])
  const actions = useProductActions(list, { ids: selected, select: selectIds }, id => editor.open(id, true))
  const sheets = useImport(async () => {
    selectIds([])
    list.ask({ page: 1 })
    await list.load({ query: { page: 1 } })
  })
  const pages = Math.max(1, Math.ceil(list.total / list.query.pageSize))
  usePageKeys(list.query.page, pages, page => list.ask({ page }))
  const openInvoice = useCallback(
    (id: number) => {
      editor.close()
      navigate(`/fornecedores?entrada=notas&nota=${id}`)
    },
    [editor.close, navigate],
  )
  useLinks(editor.open, search)

  async function selectAll() {
    setSelecting(true)
    try {
      const ids = await rendererApi.invoke('products:list-ids', selectionRequest(list.query))
      selectIds(ids)
      notify(`${ids.length} produto(s) selecionado(s).`)
    } catch (failure) {
      notify(errorMessage(failure), 'error')
    }
    setSelecting(false)
  }

  async function openBatches(product: ListedProduct, lot?: number) {
    try {
      setWindow({ kind: 'batches', product, batches: await batchesOf(product.id), lot })
    } catch (failure) {
      notify(errorMessage(failure), 'error')
    }
  }

  async function openExpiry(row: ExpiryRow) {
    if (row.source === 'legacy') return editor.open(row.product_id)
    try {
      const known = list.rows?.find(({ id }) => id === row.product_id)
      const product = known ?? ((await rendererApi.invoke('products:get', { id: row.product_id })) as ListedProduct)
      await openBatches(product, Number(row.id))
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível abrir a validade do lote.'), 'error')
    }
  }

  const open = (kind: 'edit' | 'codes' | 'refresh' | 'labels' | 'stock') => () => setWindow({ kind })
  const tools: MenuItem[] = [
    ...(operatorCan(operator, 'products') ? [{ label: 'Atualizar nomes e fotos', onPress: open('refresh') }] : []),
    { label: sheets.busy ? 'Aguarde...' : 'Importar', disabled: sheets.busy, onPress: sheets.open },
    { label: 'Exportar', disabled: sheets.busy, onPress: sheets.exportAll },
    { label: 'Lista de códigos', onPress: open('codes') },
    ...(LabelStudio ? [{ label: 'Etiquetas', disabled: !selected.size, onPress: open('labels') }] : []),
    ...(BulkStockEntryDialog ? [{ label: 'Entrada de estoque', onPress: open('stock') }] : []),
    {
      label: 'Editar em massa',
      disabled: !!actions.running || !(selected.size || list.query.category),
      onPress: open('edit'),
    },
  ]
  const categoryNames = list.categories.filter(({ parent_id }) => !parent_id).map(({ name }) => name)
  const chosen = list.rows?.find(({ id }) => id === chosenId)
  const ids = [...selected]
  const newLabel = mode.fashion ? 'Nova peça' : 'Novo produto'
  const closeWindow = () => setWindow(undefined)
  return (
    <main className="split office">
      <div className="work listing" data-tour="product-management">
        <header className="tools" data-tour="products-overview">
          <ProductSearch list={list} field={search} />
          <Button look="ghost" busy={selecting && 'Selecionando...'} disabled={!list.total} onClick={selectAll}>
            Selecionar todos os {list.total}
          </Button>
          {selected.size > 0 && (
            <Button icon={Plus} onClick={() => editor.open(0)}>
              {newLabel}
            </Button>
          )}
          <PopupMenu icon={Ellipsis} label="Ferramentas do catálogo" items={tools} />
        </header>
        <ProductFilters list={list} onOpenInvoice={openInvoice} />
        {list.expiry && <ExpiryStrip expiry={list.expiry} onOpen={openExpiry} />}
        <ProductTable
          list={list}
          selected={selected}
          onSelect={select}
          chosen={chosenId}
          onChoose={product => choose(product.id)}
          onEdit={editor.open}
        />
        <footer className="foot" title="Alt + ← → muda a página">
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
      {selected.size > 0 ? (
        <MarkedProducts
          count={selected.size}
          actions={actions}
          onBoxes={enable => setWindow({ kind: enable ? 'boxes-on' : 'boxes-off' })}
          onClear={() => selectIds([])}
        />
      ) : chosen ? (
        <ChosenProduct
          key={chosen.id}
          product={chosen}
          suppliers={list.suppliers}
          actions={actions}
          showsTransactions={isManagement(operator)}
          onEdit={editor.open}
          onOpenInvoice={openInvoice}
          onBatches={openBatches}
          onTransactions={product => setWindow({ kind: 'transactions', product })}
        />
      ) : (
        <section className="aside" aria-label="Produto escolhido">
          <Head
            above={mode.fashion ? 'VESTIVAL • GESTÃO DE VESTUÁRIO' : 'CADASTRO SIMPLES E COMPLETO'}
            title={mode.fashion ? 'Peças e coleções' : 'Produtos'}
            below={
              mode.fashion
                ? 'Cadastre a peça, monte a grade e controle foto, custo, preço e estoque por tamanho e cor.'
                : 'Cadastre, encontre e edite produtos sem sair desta tela.'
            }
          />
          <EmptyState title="" text="O produto escolhido na lista aparece aqui, com o que se pode fazer com ele." />
        </section>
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
          suppliers={list.suppliers}
          canPublish={!managedTerminal}
          onClose={editor.close}
          onSaved={editor.saved}
          onOpenInvoice={openInvoice}
          onOpenOther={editor.open}
        />
      )}
      {editor.sheet && <ProductSheetDialog product={editor.sheet} onClose={editor.closeSheet} />}
      {(window?.kind === 'boxes-on' || window?.kind === 'boxes-off') && (
        <BulkFractionDialog
          enable={window.kind === 'boxes-on'}
          count={selected.size}
          actions={actions}
          onClose={closeWindow}
        />
      )}
      {window?.kind === 'edit' && (
        <BulkEditDialog
          ids={ids}
          category={list.query.category}
          categories={categoryNames}
          onClose={closeWindow}
          onSaved={() => {
            closeWindow()
            selectIds([])
            list.load()
          }}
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
      {window?.kind === 'labels' && LabelStudio && (
        <Modal title="Central de etiquetas" extraWide onClose={closeWindow}>
          <LabelStudio ids={ids} onClose={closeWindow} />
        </Modal>
      )}
      {window?.kind === 'stock' && BulkStockEntryDialog && (
        <BulkStockEntryDialog
          onClose={closeWindow}
          onSaved={() => {
            list.ask({ page: 1 })
            list.load({ query: { page: 1 } })
          }}
        />
      )}
      {window?.kind === 'transactions' && ProductTransactionsDialog && (
        <ProductTransactionsDialog product={window.product} onClose={closeWindow} />
      )}
      {window?.kind === 'batches' && (
        <ProductBatchesDialog
          product={window.product}
          batches={window.batches}
          editing={window.batches.find(({ id }) => id === window.lot)}
          onClose={closeWindow}
          onChanged={() => list.load({ background: true })}
        />
      )}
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

/** Keys and links of other screens that lead here. */
function useLinks(open: (id: number) => void, search: React.RefObject<HTMLInputElement | null>) {
  const [query] = useSearchParams()
  useEffect(() => {
    if (query.get('novo') === '1') return open(0)
    if (query.get('foco') === '1') {
      const timer = setTimeout(() => search.current?.focus(), 60)
      return () => clearTimeout(timer)
    }
    const id = Number(query.get('edit'))
    if (Number.isInteger(id) && id > 0) open(id)
    return undefined
  }, [query, open, search])
}
