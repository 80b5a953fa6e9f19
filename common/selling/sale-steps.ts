import { type Fields, textOf } from '../fields'
import { recordOf } from '../json'
import { isCreditReceiptRow, isOnlineSale, isRemoteSale, lower, saleUuidOf } from './sale-record'

/* What can be done with a sale that was made: one answer for every button, and for what the Host has other registers do. */

export type SoldStep = 'return goods' | 'correct goods' | 'correct payment' | 'issue note' | 'cancel'

const ofReceipt: Record<SoldStep, string> = {
  'return goods': 'É o recebimento de uma dívida: os produtos estão na venda de origem.',
  'correct goods': 'É o recebimento de uma dívida: os produtos estão na venda de origem.',
  'correct payment': '',
  'issue note': 'Baixa de parcela • vinculada à dívida original. A nota sai na venda original.',
  cancel: 'É o recebimento de uma dívida. Desfaça o recebimento em Fiados.',
}

/** Why a step cannot be taken with a sale, by what it is and whoever asks; empty where it can. */
export function soldObstacle(sale: Fields, step: SoldStep): string {
  if (isOnlineSale(sale)) return 'É um pedido online: siga os passos do pedido.'
  const status = lower(sale.status)
  if (status === 'cancelled') return 'A venda foi cancelada.'
  if (isCreditReceiptRow(sale) && ofReceipt[step]) return ofReceipt[step]
  // What is left of such a cancellation can only be finished.
  if (status === 'refund_pending' && step !== 'cancel')
    return 'O cancelamento desta venda começou e precisa ser concluído.'
  return ''
}

/** What the Host has another register do, and the mark that says whether it may. Goods are handled where they were sold. */
const commands: Partial<Record<SoldStep, string>> = {
  'correct payment': 'canChangePayment',
  'issue note': 'canFiscalize',
  cancel: 'canCancel',
}

/** Another register's sale, which this computer can have that register change. Only the Host's administrators do. */
export const isCommanded = (sale: Fields, isHostAdministrator: boolean): boolean =>
  isRemoteSale(sale) && isHostAdministrator && recordOf(sale.access).canManage !== false && saleUuidOf(sale) !== ''

/** "CX-8D4F8, "; '' where the sale doesn't tell. */
function registerOf(sale: Fields): string {
  const { registerCode, deviceName } = recordOf(recordOf(sale.access).origin)
  const name = textOf(registerCode) || textOf(sale.origin_register_code) || textOf(deviceName)
  return name && `${name}, `
}

/** The same for somebody at this computer. */
export function soldObstacleHere(sale: Fields, step: SoldStep, isHostAdministrator: boolean): string {
  const obstacle = soldObstacle(sale, step)
  if (obstacle || !isRemoteSale(sale)) return obstacle
  const mark = commands[step]
  if (!mark) return `Os produtos são devolvidos e corrigidos no caixa ${registerOf(sale)}que fez a venda.`
  return isCommanded(sale, isHostAdministrator) && recordOf(sale.access)[mark] !== false
    ? ''
    : 'Somente o Host com proprietário ou administrador pode alterar uma venda de outro caixa.'
}
