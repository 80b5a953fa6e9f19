import { idOf } from '../../../../common/fields'
import { printConfiguredThermalDocument } from '../../../printing/pipeline/print'
import type { PrintResult } from '../../../printing/types'
import { returnMoneyReceipt } from '../receipt'
import { returnReceiptHtml } from './receipt'

/** Prints what a customer holds for a return, with the system's dialog. */
export const printReturnReceipt = async (returnId: unknown): Promise<PrintResult> =>
  printConfiguredThermalDocument(returnReceiptHtml(returnMoneyReceipt(idOf(returnId))), { silent: false })
