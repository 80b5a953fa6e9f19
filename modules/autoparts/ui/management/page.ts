import { create } from 'zustand'

export type PartsTab =
  'overview' | 'management' | 'vehicles' | 'fitments' | 'customers' | 'quotes' | 'workshop' | 'warranties' | 'reports'

/** What of the page is open. A figure on one tab leads to another one. */
export const usePartsPage = create<{ tab: PartsTab }>(() => ({ tab: 'overview' }))

export const openPartsTab = (tab: PartsTab): void => usePartsPage.setState({ tab })
