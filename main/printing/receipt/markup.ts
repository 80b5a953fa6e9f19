/**
 * The class names of a receipt. Whoever lays one out writes them, and the way to paper without pictures reads them: a
 * name that changes here changes on both sides.
 */
export const classes = {
  header: 'receipt-header',
  company: 'company',
  legal: 'legal',
  companyDetails: 'company-details',
  companyRegister: 'company-register',
  customHeader: 'custom-header',
  /** Heavy rule under the header. */
  solid: 'solid',
  fiscalHeading: 'fiscal-document-heading',

  saleCard: 'sale-card',
  saleCell: 'sale-cell',
  saleLabel: 'sale-label',
  saleValue: 'sale-value',
  saleTime: 'sale-time',

  section: 'receipt-section',
  sectionTitle: 'section-title',
  customerCard: 'customer-card',
  customerName: 'customer-name',
  customerDocument: 'customer-document',

  itemColumns: 'item-columns',
  item: 'item',
  itemName: 'item-name',
  itemCode: 'item-code',
  itemValueRow: 'item-value-row',
  itemFormula: 'item-formula',
  itemSaving: 'item-saving',
  /** Shown on paper, skipped where the receipt becomes plain text. */
  textSeparator: 'thermal-text-separator',

  summary: 'summary',
  summaryRow: 'summary-row',
  pay: 'pay',
  sub: 'sub',
  totalBox: 'total-box',
  receiptTotal: 'receipt-total',
  grand: 'grand',
  credit: 'credit',
  creditTitle: 'credit-title',
  detailRow: 'detail-row',
  thin: 'thin',
  meta: 'receipt-meta',
  operator: 'operator',
  tax: 'tax',

  fiscal: 'fiscal',
  fiscalTitle: 'fiscal-title',
  fiscalStatus: 'fiscal-status',
  fiscalMeta: 'fiscal-meta',
  accessKey: 'access-key',
  consultation: 'consultation',
  fiscalQr: 'fiscal-qr',
  nonFiscal: 'non-fiscal',
  policy: 'receipt-policy',
  dash: 'dash',
  footer: 'footer',
  testBadge: 'test-badge',
  testNote: 'test-note',
} as const

/** On the page's body: which kind of paper this is, read by the conversion to text. */
export const bodyMarkers = {
  receipt: 'data-thermal-receipt',
  economy: 'data-receipt-economy',
  conference: 'data-thermal-conference',
  test: 'data-thermal-printer-test',
  preview: 'data-thermal-receipt-preview',
} as const

/** The version that a receipt's marker carries. */
export const receiptVersion = '2.0.392'
