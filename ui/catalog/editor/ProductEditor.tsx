import { type KeyboardEvent, useCallback, useLayoutEffect, useMemo, useRef, useState } from 'react'
import type { DecoratedProductRow } from '../../../main/catalog/decorate'
import { Button } from '../../shell/kit/buttons/Button'
import { Icon } from '../../shell/kit/buttons/Icon'
import { NextStep } from '../../shell/kit/buttons/NextStep'
import { Modal } from '../../shell/kit/dialogs/Modal'
import { noticeIcons } from '../../shell/kit/notices/Notice'
import { useBarcodeLookup } from '../barcode/use-barcode-lookup'
import { AutoPartsProductApplicationEditor } from '../later'
import type { Category, Supplier } from '../products/use-product-list'
import { CatalogTab } from './CatalogTab'
import { ControlTab } from './ControlTab'
import { EditorTabs } from './EditorTabs'
import { type Edit, type Editor, EditorContext } from './editor'
import { FiscalTab } from './FiscalTab'
import { focusField } from './focus'
import { InvoiceHistory } from './InvoiceHistory'
import { IdentityTab } from './identity/IdentityTab'
import { type EditedProduct, type EditorMode, productIdOf } from './product'
import { StockTab } from './StockTab'
import { Summary } from './Summary'
import { changedFields } from './save/changes'
import { useSave } from './save/use-save'
import { editorTabs, type TabId } from './tabs'

/** One product in all its parts. Nothing of it is stored before "Salvar produto". */
export function ProductEditor({
  loaded,
  mode,
  categories,
  suppliers,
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
  suppliers: readonly Supplier[]
  canPublish: boolean
  onClose(): void
  onSaved(product: DecoratedProductRow): void
  onOpenInvoice(id: number): void
  onOpenOther(id: number): void
}) {
  const [table, setTable] = useState({ loaded, product: firstEdit(loaded) })
  const { product } = table
  const [tab, setTab] = useState<TabId>('main')
  const { busy, refusal, save, forget } = useSave(mode, onSaved)
  if (table.loaded !== loaded) {
    setTable({ loaded, product: firstEdit(loaded) })
    forget()
  }
  const form = useRef<HTMLFormElement>(null)
  const tabs = editorTabs(mode, canPublish)

  const edit = useCallback(
    (change: Edit) =>
      setTable(table => {
        const product = typeof change === 'function' ? change(table.product) : { ...table.product, ...change }
        return product === table.product ? table : { ...table, product }
      }),
    [],
  )
  const stored = productIdOf(product) > 0
  const changes = useMemo(() => changedFields(loaded, product, mode), [loaded, product, mode])
  const lookup = useBarcodeLookup(product, edit, categories)
  const editor = useMemo((): Editor => {
    // What is being saved closes the editor once it is stored, whichever product stands there by then.
    const openOther = (id: number) => {
      if (!busy) onOpenOther(id)
    }
    return { product, loaded, edit, mode, refusal, categories, suppliers, lookup, openOther }
  }, [product, loaded, edit, mode, refusal, categories, suppliers, lookup, busy, onOpenOther])

  // The field is there once its tab is drawn.
  const [sought, seek] = useState<{ field?: string }>()
  useLayoutEffect(() => {
    if (sought) focusField(form.current, sought.field)
  }, [sought])

  async function submit() {
    if (stored && !changes) return
    const wrong = await save(loaded, product)
    if (wrong?.tab) setTab(wrong.tab)
    seek(wrong)
  }

  function close() {
    if (busy) return
    forget()
    onClose()
  }

  const piece = mode.fashion && !mode.autoparts ? 'peça de vestuário' : 'produto'
  const figures = useEscapeFromFigures()
  return (
    <EditorContext value={editor}>
      <Modal
        title={`${stored ? 'Editar' : 'Cadastrar'} ${piece}`}
        extraWide
        className="desk product-editor"
        onClose={close}
        onKeyDown={event => {
          figures.onKeyDown(event)
          if (event.key === 'Enter' && event.ctrlKey) {
            event.preventDefault()
            submit()
          }
          const at = event.ctrlKey && !event.altKey ? Number(event.key) : 0
          const wanted = tabs[at - 1]
          if (!wanted) return
          event.preventDefault()
          setTab(wanted.id)
          seek({})
        }}
        form={{
          ref: form,
          noValidate: true,
          'aria-busy': busy,
          onSubmit: event => {
            event.preventDefault()
            event.stopPropagation()
            submit()
          },
          // Scanners end with Enter: it never saves.
          onKeyDown: event => {
            if (event.key !== 'Enter' || event.ctrlKey) return
            const { target } = event
            if (target instanceof HTMLInputElement || (target as HTMLButtonElement).type === 'submit')
              event.preventDefault()
          },
          ...figures.form,
        }}
        footer={
          <>
            {refusal ? (
              <p role="alert" className="loss save-state">
                <Icon of={noticeIcons.error} />
                {refusal.message}
              </p>
            ) : (
              <p className="quiet">O produto só é salvo ao tocar em “Salvar produto”.</p>
            )}
            <Button disabled={busy} onClick={close}>
              Cancelar
            </Button>
            <NextStep
              type="submit"
              shortcut="Ctrl+Enter"
              busy={busy && 'Salvando produto...'}
              disabled={stored && !changes}
              hint={stored && (changes === 1 ? '1 alteração' : changes ? `${changes} alterações` : 'nada foi alterado')}
            >
              Salvar produto
            </NextStep>
          </>
        }
      >
        <div className="work" inert={busy}>
          <EditorTabs tabs={tabs} value={tab} onChange={setTab} />
          <InvoiceHistory onOpen={onOpenInvoice} />
          <div id="product-part" role="tabpanel" key={`${productIdOf(loaded)} ${tab}`} className="product-part">
            {tab === 'main' && <IdentityTab />}
            {tab === 'application' && AutoPartsProductApplicationEditor && (
              <AutoPartsProductApplicationEditor product={product} onChange={edit} />
            )}
            {tab === 'stock' && <StockTab />}
            {tab === 'fiscal' && <FiscalTab />}
            {tab === 'control' && <ControlTab />}
            {tab === 'catalog' && <CatalogTab storeCreated={false} />}
          </div>
        </div>
        <Summary />
      </Modal>
    </EditorContext>
  )
}

/** A copy that was just made rests in the catalog; its switch is on, and what the switch shows is saved. */
const firstEdit = (loaded: EditedProduct): EditedProduct => (loaded._fresh_copy ? { ...loaded, active: 1 } : loaded)

/** Escape in a figure that is being typed drops what was typed; the next one closes the editor. */
function useEscapeFromFigures() {
  const typing = useRef<EventTarget | null>(null)
  const dropped = useRef(false)
  return {
    form: {
      onInput: (event: { target: EventTarget }) => {
        const figure = event.target instanceof HTMLInputElement && event.target.inputMode === 'decimal'
        typing.current = figure ? event.target : null
      },
      onKeyDownCapture: (event: KeyboardEvent) => {
        dropped.current = event.key === 'Escape' && typing.current === event.target
        if (dropped.current) typing.current = null
      },
      onFocus: (event: { target: EventTarget }) => {
        if (event.target !== typing.current) typing.current = null
      },
    },
    onKeyDown: (event: KeyboardEvent) => {
      if (event.key === 'Escape' && dropped.current) event.preventDefault()
    },
  }
}
