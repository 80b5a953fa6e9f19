import { lazy, Suspense, useMemo, useState } from 'react'
import { recordOf } from '../../../common/json'
import { mayLeave } from '../../shell/kit/dialogs/may-leave'
import { Loading } from '../../shell/kit/lists/Loading'
import { RecordDialog } from '../../shell/kit/record/RecordDialog'
import { useEdited } from '../../shell/kit/record/record'
import { useBarcodeLookup } from '../barcode/use-barcode-lookup'
import type { Category } from '../products/use-product-list'
import { CatalogTab } from './CatalogTab'
import { ControlTab } from './ControlTab'
import { EditorTabs } from './EditorTabs'
import { type Editor, EditorContext } from './editor'
import { FiscalTab } from './FiscalTab'
import { InvoiceHistory } from './InvoiceHistory'
import { IdentityTab } from './identity/IdentityTab'
import { type EditedProduct, type EditorMode, productIdOf } from './product'
import { StockTab } from './StockTab'
import { Summary } from './Summary'
import { changedFields } from './save/changes'
import { partChanges } from './save/spare-part'
import { type OnSaved, useSave } from './save/use-save'
import { editorTabs, type TabId } from './tabs'

/** Only shops for car parts load it. */
const Application = lazy(async () => ({
  default: (await import('../../../modules/autoparts/ui/parts/product/AutoPartsProductApplicationEditor'))
    .AutoPartsProductApplicationEditor,
}))

/** One product in all its parts. Nothing of it is stored before "Salvar produto". */
export function ProductEditor({
  loaded,
  mode,
  categories,
  canPublish,
  onClose,
  onSaved,
  onOpenInvoice,
  onOpenOther,
}: {
  /** As it is stored, or a new one. Another one takes its place in the open editor. */
  loaded: EditedProduct
  mode: EditorMode
  categories: readonly Category[]
  canPublish: boolean
  onClose(): void
  onSaved: OnSaved
  onOpenInvoice(id: number): void
  onOpenOther(id: number): void
}) {
  const { loaded: known, record: product, edit, lay } = useEdited(() => firstEdit(loaded))
  const [tab, setTab] = useState<TabId>('main')
  const { busy, refusal, save, forget } = useSave(product, mode, onSaved)
  if (known !== loaded) {
    lay(firstEdit(loaded))
    forget()
  }
  const refusals = useMemo(() => (refusal ? [refusal] : []), [refusal])
  const tabs = editorTabs(mode, canPublish)
  const stored = productIdOf(product) > 0
  const changes = useMemo(
    () => changedFields(loaded, product, mode) + (mode.autoparts ? partChanges(loaded, product) : 0),
    [loaded, product, mode],
  )
  const lookup = useBarcodeLookup(product, edit, categories)
  const editor = useMemo((): Editor => {
    // What is being saved closes the editor once it is stored, whichever product stands there by then.
    const openOther = (id: number) => {
      if (!busy) onOpenOther(id)
    }
    return { product, loaded, edit, mode, categories, lookup, openOther }
  }, [product, loaded, edit, mode, categories, lookup, busy, onOpenOther])

  function close() {
    forget()
    onClose()
  }
  async function leave() {
    if (!busy && (await mayLeave(product !== known && !!changes, 'neste produto'))) close()
  }

  const piece = mode.fashion && !mode.autoparts ? 'peça de vestuário' : 'produto'
  return (
    <EditorContext value={editor}>
      <RecordDialog
        title={`${stored ? 'Editar' : 'Cadastrar'} ${piece}`}
        className="product-editor"
        record={product}
        loaded={loaded}
        edit={edit}
        refusals={refusals}
        parts={tabs}
        onPart={setTab}
        changes={stored ? changes : undefined}
        note="O produto só é salvo ao tocar em “Salvar produto”."
        saveLabel="Salvar produto"
        busy={busy && 'Salvando produto...'}
        onSave={() => save(loaded, product)}
        onClose={close}
        onEscape={leave}
        summary={<Summary />}
      >
        <EditorTabs tabs={tabs} value={tab} onChange={setTab} />
        <InvoiceHistory onOpen={onOpenInvoice} />
        <div id="product-part" role="tabpanel" key={`${productIdOf(loaded)} ${tab}`} className="record-part">
          {tab === 'main' && <IdentityTab />}
          {tab === 'application' && (
            <Suspense fallback={<Loading title="Carregando aplicações…" />}>
              <Application />
            </Suspense>
          )}
          {tab === 'stock' && <StockTab />}
          {tab === 'fiscal' && <FiscalTab />}
          {tab === 'control' && <ControlTab />}
          {tab === 'catalog' && <CatalogTab />}
        </div>
      </RecordDialog>
    </EditorContext>
  )
}

/**
 * A copy that was just made rests in the catalog; its switch is on, and what the switch shows is saved. What could not be
 * stored with the product stands there as it was typed.
 */
const firstEdit = (loaded: EditedProduct) => {
  const record = loaded._fresh_copy ? { ...loaded, active: 1 } : loaded
  return { loaded, record: loaded._left ? { ...record, ...recordOf(loaded._left) } : record }
}
