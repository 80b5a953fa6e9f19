import { rendererApi } from '../shell/client'
import { notify } from '../shell/kit/notices/notify'

/** The paper of a return, with the code of its credit. */
export async function printReturnReceipt(returnId: number, pin = ''): Promise<void> {
  const { filePath, printerName } = await rendererApi.invoke('returns:credit-print', { returnId, pin })
  if (filePath) notify(`Sem impressora: comprovante salvo como ${printerName}.`, 'info')
}
