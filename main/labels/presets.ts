/*
 * Lists ready-made paper layouts in millimetres, for rolls and for A4 sheets. The rolls give the
 * label, the columns and the gap between them; the sheets also give rows, margins and the paper.
 */
import type { LabelPreset } from '../../common/printing/labels'

/**
 * Labels, gaps and margins have to fill the paper exactly. For pimaco-a4251 the width is 2 × 4.5 +
 * 5 × 38.2 + 4 × 2.5 = 210, and the height 2 × 10.7 + 13 × 21.2 = 297.
 */
const a4 = { mode: 'sheet', paperWidth: 210, paperHeight: 297 } as const

/** The papers that shops buy most. */
export const labelPresets: readonly LabelPreset[] = [
  { id: 'roll-50', name: 'Bobina · 1 coluna · 50 × 30 mm', widthMm: 50, heightMm: 30, columns: 1 },
  { id: 'roll-100', name: 'Bobina · 1 coluna · 100 × 150 mm', widthMm: 100, heightMm: 150, columns: 1 },
  { id: 'roll-2', name: 'Bobina · 2 colunas · 50 × 30 mm', widthMm: 50, heightMm: 30, columns: 2, gapX: 3 },
  { id: 'roll-3', name: 'Bobina · 3 colunas · 32 × 25 mm', widthMm: 32, heightMm: 25, columns: 3, gapX: 2 },
  { id: 'roll-5', name: 'Bobina · 5 colunas · 20 × 15 mm', widthMm: 20, heightMm: 15, columns: 5, gapX: 2 },
  { id: 'roll-10', name: 'Bobina · 10 colunas · 20 × 15 mm', widthMm: 20, heightMm: 15, columns: 10, gapX: 2 },
  {
    id: 'pimaco-a4251',
    name: 'Pimaco A4251 / A4351 · A4 · 65 etiquetas · 38,2 × 21,2 mm',
    ...a4,
    ...{ widthMm: 38.2, heightMm: 21.2, columns: 5, rows: 13, gapX: 2.5, gapY: 0 },
    ...{ marginLeft: 4.5, marginRight: 4.5, marginTop: 10.7, marginBottom: 10.7 },
    ...{ paddingMm: 1, priceSize: 'compact' },
  },
  {
    id: 'sheet-a4',
    name: 'Folha A4 · 3 colunas · 63,5 × 38,1 mm',
    ...a4,
    ...{ widthMm: 63.5, heightMm: 38.1, columns: 3, rows: 7, gapX: 2.5, gapY: 0 },
    ...{ marginLeft: 7.25, marginRight: 7.25, marginTop: 15.15, marginBottom: 15.15 },
  },
]
