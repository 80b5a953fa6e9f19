import { byOwner, onHost } from '../../access/guards'
import { archiveSuppliers, type SupplierDeletion } from './archive'
import { chooseCatalogFile, openCatalog } from './catalog-file'
import { supplierDetail, supplierOverview } from './overview'
import { searchSupplierPicker } from './picker'
import { removeSupplierPrice, saveSupplierPrice, supplierPrices } from './price-catalog'

/** Suppliers are the Host's, and for owner and administrators. */
const supplierEdit = <H extends (payload: never) => unknown>(label: string, handler: H): H =>
  byOwner(`alterar ${label.toLowerCase()}`, onHost(label, handler))

const suppliers = 'Os fornecedores'
const prices = 'O catálogo dos fornecedores'

export const supplierChannels = {
  'suppliers:picker-search': searchSupplierPicker,
  'suppliers:overview': supplierOverview,
  'supplier:detail': supplierDetail,
  'suppliers:delete': supplierEdit(suppliers, ({ id, ids, pin, reason }: SupplierDeletion & { id?: unknown }) =>
    archiveSuppliers({ ids: Array.isArray(ids) && ids.length ? ids : [id], pin, reason }),
  ),
  'suppliers:bulk-delete': supplierEdit(suppliers, archiveSuppliers),
  'supplier-products:list': supplierPrices,
  'supplier-products:save': supplierEdit(prices, saveSupplierPrice),
  'supplier-products:delete': supplierEdit(prices, removeSupplierPrice),
  'supplier:choose-catalog': chooseCatalogFile,
  'supplier:open-catalog': openCatalog,
}
