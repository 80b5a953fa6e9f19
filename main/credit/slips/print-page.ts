import { state } from '../../frame/state'
import { boletoUrl } from './address'

/** How long a provider's page may take. */
const limitMs = 30_000

/**
 * Prints a provider's page to PDF. It is a page from outside: it runs in a session of its own, without the program's
 * bridge, and goes nowhere but to the providers.
 */
export async function slipPageToPdf(address: string): Promise<Uint8Array> {
  const window = state.desktop.open({
    area: { width: 900, height: 1200 },
    show: false,
    session: 'boleto-document-isolated',
    mayNavigate: isSlipAddress,
  })
  const limit = setTimeout(() => window.destroy(), limitMs)
  try {
    await window.load({ address })
    const text = await window.run<string>('document.fonts.ready.then(() => document.body.innerText)')
    if (!/boleto|linha digit[aá]vel|c[oó]digo de barras/i.test(text)) throw new Error(notYet)
    return await window.pdf({ page: 'A4', margin: 0, preferPageSize: true })
  } catch (error) {
    // A page that came too late was closed under way.
    throw window.destroyed() ? new Error(notYet) : error
  } finally {
    clearTimeout(limit)
    window.destroy()
  }
}

const notYet = 'O provedor ainda não disponibilizou o boleto. Use Visualizar boleto e tente salvar novamente.'

function isSlipAddress(address: string): boolean {
  try {
    return boletoUrl(address) !== ''
  } catch {
    return false
  }
}
