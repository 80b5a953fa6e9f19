import type { Fields } from '../../common/fields'
import type { InvoicePhotoParseResult, PurchaseFormRecord } from '../../common/purchasing/form'
import type { InvoiceReviewPayload } from '../../common/purchasing/review'
import type { StoredInvoice } from '../../main/invoices/archive/types'
import { CustomerImportWizard } from '../customers/import/CustomerImportWizard'
import { notify } from '../shell/kit/notices/notify'
import { SupplierPriceCatalogDialog } from '../stock/suppliers/prices/SupplierPriceCatalogDialog'
import { SupplierDetailView } from './detail/SupplierDetailView'
import { SupplierEditor } from './detail/SupplierEditor'
import { SupplierRemovalDialog } from './detail/SupplierRemovalDialog'
import { InvoiceDetailView } from './invoice/InvoiceDetailView'
import { InvoiceRemovalDialog } from './invoice/InvoiceRemovalDialog'
import { PhotoReaderDialog } from './photos/PhotoReaderDialog'
import { PurchaseEntryForm } from './purchase/PurchaseEntryForm'
import { AccessKeyDialog } from './review/access-key/AccessKeyDialog'
import { InvoiceReviewDialog } from './review/InvoiceReviewDialog'

type Named = { id: number; name: string }

/** A dialog over the lists. Some lead on to another one, which lies over them. */
export type Layer =
  | { kind: 'supplier' | 'invoice'; id: number }
  | { kind: 'editor'; supplier?: Fields }
  | { kind: 'remove-supplier' | 'prices'; supplier: Named }
  | { kind: 'remove-invoice'; invoice: Pick<StoredInvoice, 'id' | 'number'> }
  | { kind: 'purchase'; purchase: PurchaseFormRecord; read?: InvoicePhotoParseResult }
  | { kind: 'review'; preview: InvoiceReviewPayload }
  | { kind: 'key' | 'photos' | 'sheets' }

type LayersProps = {
  of: readonly Layer[]
  /** Why nothing can be changed here; empty where it can. */
  locked: string
  open(layer: Layer): void
  close(...layers: readonly Layer['kind'][]): void
  /** Another one whenever suppliers or invoices have changed. */
  revision: number
  onChanged(): void
  /** A new invoice is in. */
  onEntered(): void
  onSendXml(): void
}

export const Layers = (props: LayersProps) => props.of.map(layer => <One key={layer.kind} {...props} layer={layer} />)

function One({
  layer,
  locked,
  revision,
  open,
  close,
  onChanged,
  onEntered,
  onSendXml,
}: LayersProps & { layer: Layer }) {
  const onClose = () => close(layer.kind)
  const next = (layer: Layer) => {
    onClose()
    open(layer)
  }
  const entered = (message: string) => {
    onClose()
    onEntered()
    notify(message, 'success', 9000)
  }
  switch (layer.kind) {
    case 'supplier':
      return (
        <SupplierDetailView
          key={layer.id}
          id={layer.id}
          revision={revision}
          locked={locked}
          onClose={onClose}
          onSendXml={onSendXml}
          onPrices={supplier => open({ kind: 'prices', supplier })}
          onEdit={supplier => next({ kind: 'editor', supplier })}
          onPurchase={supplier => next({ kind: 'purchase', purchase: supplier })}
        />
      )
    case 'editor':
      return (
        <SupplierEditor
          supplier={layer.supplier}
          onClose={onClose}
          onSaved={() => {
            onClose()
            onChanged()
          }}
        />
      )
    case 'remove-supplier':
      return (
        <SupplierRemovalDialog
          supplier={layer.supplier}
          onClose={onClose}
          onDone={() => {
            close('supplier', 'remove-supplier')
            onChanged()
          }}
        />
      )
    case 'prices':
      return <SupplierPriceCatalogDialog supplier={layer.supplier} onClose={onClose} />
    case 'invoice':
      return (
        <InvoiceDetailView
          key={layer.id}
          id={layer.id}
          locked={locked}
          onClose={onClose}
          onChanged={onChanged}
          onRemove={invoice => open({ kind: 'remove-invoice', invoice })}
        />
      )
    case 'remove-invoice':
      return <InvoiceRemovalDialog invoice={layer.invoice} onClose={onClose} />
    case 'purchase':
      return <PurchaseEntryForm purchase={layer.purchase} read={layer.read} onClose={onClose} onDone={entered} />
    case 'photos':
      return (
        <PhotoReaderDialog
          onClose={onClose}
          onRead={read =>
            next({ kind: 'purchase', purchase: { id: null, name: 'Nota por fotos', manual: true }, read })
          }
        />
      )
    case 'key':
      return <AccessKeyDialog onClose={onClose} onFound={preview => next({ kind: 'review', preview })} />
    case 'review':
      return <InvoiceReviewDialog preview={layer.preview} onClose={onClose} onDone={entered} />
    case 'sheets':
      return <CustomerImportWizard onlyKinds={['payable']} onClose={onClose} onDone={onChanged} />
  }
}
