/*
 * Turns the counts that come back from removing an invoice into one message: first what was
 * undone, joined by bullets, then the sentences that apply to this case.
 */
import type { ResultOf } from '../../../main/program/channels'
import { formatQuantity3 } from '../../shell/words/formats'

export type RemovedInvoice = ResultOf<'fiscal:purchase:remove'>

/** What went with an invoice, and what of it stays. */
export function removedText(removed: RemovedInvoice): string {
  // Paid accounts come as a number, photos as a list, hence the two different tests below.
  const { archivedPaidAccounts: paid, photoCleanupPending: photos } = removed
  const done = [
    'Nota removida com segurança',
    `${removed.reversedItems} item(ns) e ${formatQuantity3(removed.reversedUnits)} unidade(s) retiradas do estoque`,
    `${removed.removedProductLinks} vínculo(s) e o código da importação removidos`,
    `${removed.archivedCreatedProducts.length} produto(s) criado(s) somente por ela arquivado(s)`,
    `${removed.removedPayables} conta(s) removida(s)`,
    `${removed.archivedSuppliers.length} fornecedor(es) exclusivo(s) removido(s).`,
  ]
  // A condition that isn't met leaves false, which the filter drops before joining. With 2 paid
  // accounts and no pending photos, three parts remain.
  return [
    done.join(' • '),
    paid > 0 && `Pagamentos realizados preservados no histórico: ${paid}.`,
    photos.length > 0 && 'Algumas fotos estavam em uso e não puderam ser removidas do disco.',
    'O XML pode ser enviado novamente.',
  ]
    .filter(Boolean)
    .join(' ')
}
