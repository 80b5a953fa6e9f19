import type { SalePart } from '../../sale/parts'
import { hearOfReceipts } from './hear-of-receipts'
import { debtNews } from './tell-host'

/** The new Host hears what a former one received, took back or cancelled of its debts. */
export const debtSalePart: SalePart = { name: 'Fiado', news: debtNews, heard: hearOfReceipts }
