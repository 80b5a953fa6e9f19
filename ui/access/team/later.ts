import { type Answered, askerOf } from '../../shell/later'

export type ReportColumn = { key: string; label: string; type?: 'number' | 'money' }

/** Operations of subsystems that are still to come, as the team's screens will ask for them. */
type LaterChannels = {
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
  'contacts:open-whatsapp': true,
  'reports:export-pdf': true,
}

export const askLater = askerOf<LaterChannels>()
