import type { SalePayload } from '../../common/selling/sale'
import { cancelFiscalDocument } from '../../main/fiscal/cancel/cancel'
import { issueFiscalAndPrint } from '../../main/fiscal/issue/issue-and-print'
import { defaultCloudUrl } from '../../main/frame/cloud-address'
import { state } from '../../main/frame/state'
import { createSale } from '../../main/sale/create'
import { duringOneSession, type ShopDay } from './days'
import { customers } from './goods'

/** Goods with one plain price. */
const sold = ['Arroz Campo Sereno 5 kg', 'Feijão Carioca Dona Quitéria 1 kg', 'Açúcar Cristalina 1 kg']

/** Tells the tax office beside the program how to answer, or how old a note is. */
const playTaxOffice = (what: string) => fetch(`${defaultCloudUrl()}/fiscal/${what}`, { method: 'POST' })

/** Two notes of a day long gone: the tax office dates them back. */
export async function issueNotesOf({ ago, later }: ShopDay): Promise<void> {
  for (const at of [ago, ago + 1]) {
    later(35)
    const { document } = await sell(at)
    const accessKey = document!.access_key
    if (at % 9 === 0) await cancelFiscalDocument({ accessKey, reason: 'O cliente desistiu da compra' })
    await playTaxOffice(`${accessKey}/${new Date().toISOString()}`)
  }
}

/** Of today, some that wait. */
export const leaveNotesWaiting = () =>
  duringOneSession(async () => {
    for (const [at, word] of ['rejected', 'contingency', 'down', 'rejected'].entries()) {
      await playTaxOffice(word)
      await sell(at)
    }
  })

/** One thing, paid in cash; some customers want their number on the note. */
async function sell(at: number) {
  const product = state.db
    .prepare<[string], { id: number; price: number }>('SELECT id, price FROM products WHERE name = ?')
    .get(sold[at % sold.length]!)!
  const { name, document } = customers[at % customers.length]!
  const { id } = await createSale({
    items: [{ id: product.id, quantity: 1 }],
    payments: [{ methodCode: 'cash', amount: product.price }],
    fiscalRequired: true,
    requestedDocumentType: 'nfce',
    printAfterSale: false,
    ...(document && { customerName: name, customerDocument: document, includeCustomerDocument: true }),
  } as SalePayload)
  return issueFiscalAndPrint(id, 'nfce', { printReceipt: false })
}
