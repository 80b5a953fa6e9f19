/*
 * Turns a file picked by the operator into the values for a new payable bill. The file is copied
 * first and read from the copy; the fields come from its text, and the supplier from those fields.
 * A reader that fails doesn't stop this: the slip comes back with its attachment and a warning.
 */
import { readFile } from 'node:fs/promises'
import { basename, extname } from 'node:path'
import { messageOf } from '../../frame/failure'
import { getSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { financeAudit } from '../audit'
import { keepAttachment } from './attachments'
import { findSupplier } from './find-supplier'
import { pdfText } from './pdf-text'
import { type PayableSlipReading, readSlipText } from './slip-text'
import { windowsOcr } from './windows-ocr'

type Reader = 'pdf-text' | 'windows-ocr' | 'attachment-only'

/** A slip that was read, for the form of a new bill. Its file is attached, whatever could be read of it. */
export type ChosenSlip = Omit<PayableSlipReading, 'rawText'> & {
  canceled: false
  attachmentPath: string
  fileName: string
  reader: Reader
  supplierId: number | null
  supplierMatched: { id: number; name: string; document: string } | null
}

export async function chooseSlip(): Promise<{ canceled: true } | ChosenSlip> {
  // Company context and operator are captured before the first wait, since either can change while
  // the dialog or a reader is open.
  const context = tenantRequestContext()
  const operator = state.currentOperator?.id
  const assertSameDesk = () => {
    assertTenantRequestContext(context)
    if (state.currentOperator?.id !== operator) throw new Error('O operador mudou. Escolha o boleto novamente.')
  }
  const [chosen] = await state.desktop.chooseFiles({
    title: 'Ler boleto e criar conta a pagar',
    filters: [
      { name: 'Boleto, foto ou PDF', extensions: ['pdf', 'png', 'jpg', 'jpeg', 'webp', 'bmp'] },
      { name: 'Todos os arquivos', extensions: ['*'] },
    ],
  })
  if (!chosen) return { canceled: true }
  // Has to precede the copying, which goes to the folder of whichever company is active by then.
  assertSameDesk()
  const attachmentPath = await keepAttachment(chosen)
  const { text, reader } = await textOfFile(attachmentPath)
  // Without this second check, a reading begun by one operator would reach the next. The copy
  // already made stays on disk.
  assertSameDesk()

  // `rawText` is taken out of the result and serves only to decide whether the warning about
  // missing text comes first.
  const { rawText, ...reading } = readSlipText(text, {
    document: getSetting('company_document'),
    name: getSetting('company_name'),
  })
  const supplier = findSupplier(reading.supplierDocument, reading.supplierName)
  const fileName = basename(chosen)
  // Notes which fields were recognized, not their values.
  financeAudit('finance.boleto_attachment_read', {
    fileName,
    reader,
    lineRecognized: !!reading.line,
    amountRecognized: reading.amount > 0,
    dueDateRecognized: !!reading.dueDate,
    supplierMatched: !!supplier,
  })
  return {
    ...reading,
    canceled: false,
    attachmentPath,
    fileName,
    reader,
    supplierId: supplier?.id ?? null,
    supplierMatched: supplier ? { id: supplier.id, name: supplier.name, document: supplier.document ?? '' } : null,
    warnings: rawText ? reading.warnings : [withoutText(attachmentPath), ...reading.warnings],
  }
}

/**
 * An exact comparison is enough because `keepAttachment` gives each copy a lower-case ending.
 */
const isPdf = (path: string): boolean => extname(path) === '.pdf'

async function textOfFile(path: string): Promise<{ text: string; reader: Reader }> {
  try {
    return isPdf(path)
      ? { text: await pdfText(await readFile(path)), reader: 'pdf-text' }
      : { text: await windowsOcr(path), reader: 'windows-ocr' }
  } catch (error) {
    // The failure ends here as empty text, so the form can still be filled in by hand.
    console.warn('Leitura automática do boleto indisponível:', messageOf(error))
    return { text: '', reader: 'attachment-only' }
  }
}

const withoutText = (path: string): string =>
  isPdf(path)
    ? 'O PDF foi anexado, mas não possui texto pesquisável. Preencha os campos e confirme antes de salvar.'
    : 'A foto foi anexada, mas o texto não pôde ser lido automaticamente. Preencha os campos e confirme antes de salvar.'
