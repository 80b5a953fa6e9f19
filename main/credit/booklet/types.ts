import type { CreditInstallmentRow, CreditSaleRow } from '../rows'

/** How the page of a booklet is paid. */
export type ChargeType = 'pix' | 'boleto'

export const bookletProviders = ['auto', 'manual', 'mercadopago', 'pagbank', 'stone'] as const
export type BookletProvider = (typeof bookletProviders)[number]

/** What the shop chose for its booklets. */
type BookletChoices = {
  defaultEnabled: boolean
  provider: BookletProvider
  intervalDays: number
  coverEnabled: boolean
  sendWhatsapp: boolean
  instructions: string
  supportPhone: string
  socials: string
}
export type BookletSettings = BookletChoices & {
  manualPixConfigured: boolean
  mercadoPagoConnected: boolean
  pagBankConnected: boolean
  stoneConnected: boolean
  /** A provider tells by itself when a page was paid. */
  automaticSettlement: boolean
}
export type BookletSettingsRequest = { pin: string } & { [Key in keyof BookletChoices]?: unknown }

/** A debt with what its booklet prints of the sale and the customer. */
export type BookletRow = CreditSaleRow & {
  id: number
  sale_number: string | null
  sale_date: string | null
  operator_id: number | null
  operator_name: string | null
  customer_name: string
  customer_document: string | null
  customer_phone: string | null
  customer_whatsapp: string | null
  customer_email: string | null
  customer_address: string | null
  customer_number: string | null
  customer_complement: string | null
  customer_neighborhood: string | null
  customer_city: string | null
  customer_state: string | null
  customer_zip: string | null
  customer_booklet_payment_instructions: string | null
}
export type BookletInstallment = CreditInstallmentRow & { id: number }
export type BookletDetail = { credit: BookletRow; installments: BookletInstallment[]; settings: BookletSettings }

/** What became of the charge of one installment. */
export type ChargeResult = {
  installmentId: number
  ok?: boolean
  /** Nothing was left to charge. */
  skipped?: boolean
  /** The charge is an older one. */
  reused?: boolean
  /** The slip is issued closer to its due date. */
  scheduled?: boolean
  provider?: string
  chargeType?: ChargeType
  paymentId?: string
  status?: string
  paymentUrl?: string
  boletoLine?: string
  expiresAt?: string | null
  /** The provider can replace it by another one. */
  renewable?: boolean
  /** The shop's own key stands in for the provider. */
  fallback?: boolean
  /** What the operator should know. */
  warning?: string
}

export type BookletPreparation = {
  ok: boolean
  creditSaleId: number
  bookletCode: string
  provider: BookletProvider
  chargeType: ChargeType
  status: string
  readyCount: number
  scheduledCount: number
  total: number
  fallbackCount: number
  results: ChargeResult[]
}

/** The answer of "credit:installment-pix". */
export type InstallmentPix = {
  ok: true
  installmentId: number
  creditSaleId: number
  amount: number
  provider: string
  paymentId: string
  status: string
  pixPayload: string
  qrCodeDataUrl: string
  paymentUrl: string
  expiresAt: string | null
  /** The provider tells by itself when it was paid. */
  automaticSettlement: boolean
}

export type BookletAdminRequest = {
  installmentId: number
  action: 'mark_paid' | 'cancel' | 'discount'
  pin: string
  discount?: number | string
  paymentDate?: string
  paymentMethod?: string
  reason?: string
  printReceipt?: boolean
}
