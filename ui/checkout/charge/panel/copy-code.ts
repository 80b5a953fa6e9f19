/*
 * Hands a PIX code to the clipboard channel and reports success or failure as a notice to the
 * user.
 */
import { rendererApi } from '../../../shell/client'
import { notify } from '../../../shell/kit/notices/notify'

export async function copyPixCode(code: unknown): Promise<void> {
  try {
    await rendererApi.invoke('clipboard:write', { text: String(code) })
    notify('Código PIX copiado.')
  } catch {
    notify('Não foi possível copiar.', 'error')
  }
}
