import { textOf } from '../../../common/fields'
import { currency } from '../../../common/money'
import type { AlreadyImported, InvoiceImportRequest, InvoiceImportResult } from '../../../common/purchasing/import'
import type { IncomingInvoice } from '../../../common/purchasing/invoice'
import type { EarlierEntry } from '../../../common/purchasing/review'
import { afterCatalogChange } from '../../catalog/after-change'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { inTurns } from '../../frame/turns'
import { earlierEntry } from '../matching/earlier'
import { invoiceFileText, invoiceIn, linesAgree } from '../reading/read'
import { financialPlan } from './bills'
import { selectedLines } from './selection'
import { storeEntry } from './store'
import { supplierOf } from './supplier'

/** Enters a supplier's invoice from its file: goods, costs, prices, supplier and bills, all or nothing. */
export async function importIncomingInvoice(asked?: InvoiceImportRequest | null): Promise<InvoiceImportResult> {
  const request = asked ?? {}
  const context = tenantRequestContext()
  const operator = state.currentOperator?.id
  const filePath = textOf(request.filePath) || (await chosenFile())
  if (!filePath) return { canceled: true }
  const { xml, fileName } = invoiceFileText(filePath, 'Selecione um arquivo XML válido.')
  const invoice = await inTurns(invoiceIn(xml, fileName))
  assertTenantRequestContext(context)
  if (state.currentOperator?.id !== operator) throw new Error('O operador mudou. Abra a nota novamente.')

  // From here on nobody else has a turn: what is checked still holds when it is written.
  assertLinesAgree(invoice)
  const lines = selectedLines(invoice, request)
  const earlier = earlierEntry(invoice.accessKey)
  if (earlier && request.replaceExisting !== true) return alreadyImported(invoice, earlier)
  if (!earlier && request.replaceExisting === true)
    throw new Error(
      'A entrada anterior desta nota foi removida enquanto ela estava aberta aqui. Nada foi lançado. Abra o XML novamente para lançar a nota.',
    )
  const supplier = supplierOf(invoice, request)
  const plan = financialPlan(invoice, request)
  const { productIds, ...stored } = storeEntry({ invoice, xml, filePath, request, lines, earlier, supplier, plan })
  afterCatalogChange({
    ids: productIds,
    reason: 'da importação da nota de entrada',
    source: 'purchase-import',
    marker: { reason: 'purchase-import' },
  })
  return { ok: true, invoice, filePath, fileName, ...stored }
}

async function chosenFile(): Promise<string | undefined> {
  const [filePath] = await state.desktop.chooseFiles({
    title: 'Importar XML da nota de entrada',
    filters: [{ name: 'XML da NF-e', extensions: ['xml'] }],
  })
  return filePath
}

function assertLinesAgree(invoice: IncomingInvoice): void {
  if (linesAgree(invoice)) return
  const { sourceItemCount, parsedItemCount, calculationDifference } = invoice
  throw new Error(
    `Importação bloqueada: a NF-e declara ${sourceItemCount} linha(s), foram conferidas ${parsedItemCount} e a diferença contábil é ${currency(calculationDifference)}.`,
  )
}

const alreadyImported = (invoice: IncomingInvoice, { id, purchaseId }: EarlierEntry): AlreadyImported => ({
  ok: true,
  alreadyImported: true,
  canUpdate: true,
  invoice,
  localId: id,
  purchaseId,
  message:
    'Esta chave já existe. Use “Atualizar esta entrada” para corrigir produtos, categorias, custo, estoque e contas sem duplicar nada.',
})
