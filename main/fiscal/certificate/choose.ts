/*
 * Lets the user pick a certificate file and hands its name, size and Base64 content to the caller.
 * An empty or too large file is refused with an error, while a closed dialog is an ordinary
 * result.
 */
import { readFile, stat } from 'node:fs/promises'
import { basename } from 'node:path'
import { state } from '../../frame/state'

export const largestCertificate = 10 * 1024 * 1024
export const certificateTooLarge = 'O certificado A1 excede 10 MB.'

type Chosen = { canceled: true } | { canceled: false; fileName: string; contentBase64: string; sizeBytes: number }

/** Gives the form a certificate file. Nothing is stored or sent before the form is saved with the password. */
export async function chooseCertificate(): Promise<Chosen> {
  const [path] = await state.desktop.chooseFiles({
    title: 'Selecionar certificado digital A1',
    filters: [{ name: 'Certificado A1', extensions: ['pfx', 'p12'] }],
  })
  if (!path) return { canceled: true }
  const { size } = await stat(path)
  if (!size) throw new Error('O arquivo do certificado está vazio.')
  // Checked before the file is read into memory. Exactly 10,485,760 bytes still pass.
  if (size > largestCertificate) throw new Error(certificateTooLarge)
  const content = await readFile(path)
  return {
    canceled: false,
    fileName: basename(path),
    contentBase64: content.toString('base64'),
    sizeBytes: content.length,
  }
}
