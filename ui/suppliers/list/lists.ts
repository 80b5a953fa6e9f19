/*
 * Binds the paged list hook to the two channels behind these lists, suppliers and purchase
 * invoices, both starting from the same first page.
 */
import { rendererApi } from '../../shell/client'
import { type PagedQuery, usePagedList } from '../../shell/use-paged-list'

const firstPage: PagedQuery = { search: '', page: 1, pageSize: 20 }

/**
 * statusFilter comes after the spread query, so nothing in the query can replace it.
 */
export const useSuppliers = () =>
  usePagedList(firstPage, (query, requestId) =>
    rendererApi.invoke('suppliers:overview', { ...query, statusFilter: 'active', requestId }),
  )

export const useInvoices = () =>
  usePagedList(
    // The days on which they came in; empty for no limit.
    { ...firstPage, importedFrom: '', importedTo: '' },
    (query, requestId) => rendererApi.invoke('fiscal:purchase:list', { ...query, requestId }),
    { typed: ['search', 'importedFrom', 'importedTo'] },
  )

export type Suppliers = ReturnType<typeof useSuppliers>
export type Invoices = ReturnType<typeof useInvoices>
