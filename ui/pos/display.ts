import type { HostManagedPosDisplay } from '../../main/sale/pos-display-choices'

/** How the selling screen looks on this register. */
export type PosDisplay = HostManagedPosDisplay

const posProductDisplayDefaults = {
  productImageSize: 'compact',
  productTextSize: 'normal',
  productActionSize: 'compact',
  showProductCodes: true,
} as const

export const posDisplayDefaults: PosDisplay = {
  model: 'showcase',
  galleryDefaultVersion: 521,
  densityVersion: 0,
  ...posProductDisplayDefaults,
  grid: 5,
  rows: 3,
  scale: 1,
  sort: 'best_sellers',
  askQuantity: false,
  cartSide: 'right',
  showCategories: true,
  receiptPrintMode: 'ask',
  autoPrintReceipt: false,
  workspaceMode: 'organized',
  productPreviewVisible: true,
  productPreviewSide: 'left',
  productPreviewWidth: 230,
  receiptDividerVisible: true,
  receiptWidth: 400,
  updatedAt: 0,
}

/** The main process never answers more products at once. */
const mostOnPage = 30

/** Columns and rows of the catalogue. They are chosen for the gallery; the other layouts put more into the same room. */
export function catalogGrid({ model, grid, rows }: PosDisplay): { columns: number; rows: number } {
  if (model === 'reference') return fitted(2, rows * 4)
  if (model === 'counter') return fitted(Math.max(2, grid - 1), rows + 2)
  return fitted(grid, rows)
}

const fitted = (columns: number, rows: number) => ({
  columns,
  rows: Math.min(rows, Math.floor(mostOnPage / columns)),
})
