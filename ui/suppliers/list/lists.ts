import type { StoredInvoiceList, StoredInvoiceRow } from '../../../main/invoices/archive/types'
import type { SupplierList, SupplierOverviewRow } from '../../../main/stock/suppliers/types'
import { rendererApi } from '../../shell/client'
import { type ListQuery, usePagedList } from './use-paged-list'

const firstPage: ListQuery = { search: '', page: 1, pageSize: 20 }

export const useSuppliers = () =>
  usePagedList<SupplierOverviewRow, SupplierList, ListQuery>(firstPage, query =>
    rendererApi.invoke('suppliers:overview', { ...query, statusFilter: 'active' }),
  )

/** The days on which invoices came in; empty for no limit. */
type InvoiceQuery = ListQuery & { importedFrom: string; importedTo: string }

export const useInvoices = () =>
  usePagedList<StoredInvoiceRow, StoredInvoiceList, InvoiceQuery>(
    { ...firstPage, importedFrom: '', importedTo: '' },
    query => rendererApi.invoke('fiscal:purchase:list', query),
  )

export type Suppliers = ReturnType<typeof useSuppliers>
export type Invoices = ReturnType<typeof useInvoices>
