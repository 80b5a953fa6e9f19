import { type Answered, askerOf } from '../../shell/later'

export type Consumption = {
  id: number
  reference: string
  consumption_at: string
  created_by_name: string
  items: { quantity: number; product_name: string }[]
  total_cost: number
  status: string
}

export type ReportColumn = { key: string; label: string; type?: 'number' | 'money' }

/** Operations of subsystems that are still to come, as the team's screens will ask for them. */
type LaterChannels = {
  'consumptions:list'(request: { page: number; pageSize: number; subjectType: 'employee'; subjectId: number }): {
    rows: Consumption[]
    total: number
  }
  'contacts:open-whatsapp'(message: { phone: string; message: string }): unknown
  'reports:export-pdf'(report: {
    title: string
    dateFrom: string
    dateTo: string
    columns: ReportColumn[]
    rows: object[]
    notes: string[]
  }): unknown
}

export const answers: Answered<keyof LaterChannels> = {
  'consumptions:list': false,
  'contacts:open-whatsapp': true,
  'reports:export-pdf': false,
}

export const askLater = askerOf<LaterChannels>()
