import { openDocument, settled } from './window'

/** Prints an A4 document on the printer that the person chooses in the system's own dialog. */
export async function printSheetWithDialog(html: string, name: string): Promise<{ ok: true }> {
  const window = await openDocument(html, { name, width: 900, height: 1000, wait: settled })
  try {
    await window.print({ silent: false, margins: 'printer', page: 'A4' })
    return { ok: true }
  } catch (error) {
    if (error instanceof Error && error.message) throw error
    throw new Error('A impressão foi cancelada ou não pôde ser iniciada.')
  } finally {
    window.destroy()
  }
}
