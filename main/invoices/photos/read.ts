import { windowsOcr } from '../../finance/slips/windows-ocr'
import { failureCode, messageOf } from '../../frame/failure'
import { tenantContextChanged } from '../../frame/tenant-context'
import { pagePath, selectedPages } from './pages'

/** Reads a page's text. Where that fails the page says why, and somebody types it. */
export async function readPhotoPage({ id }: { id?: unknown } = {}): Promise<{
  id: string
  text: string
  error: string
}> {
  const [page] = selectedPages([id])
  const { text, error } = await textIn(pagePath(page!.file))
  if (tenantContextChanged(page!.chosenFor)) throw new Error('A empresa mudou durante a leitura.')
  Object.assign(page!, { text, error, read: true })
  return { id: page!.id, text, error }
}

async function textIn(path: string): Promise<{ text: string; error: string }> {
  try {
    return { text: await windowsOcr(path), error: '' }
  } catch (failure) {
    // A failure of the system itself has a code, and words that help nobody here.
    return { text: '', error: (!failureCode(failure) && messageOf(failure)) || 'Não foi possível ler a imagem.' }
  }
}
