/*
 * Registers two operator channels: one hands a slip request to handleDocument, the other opens an
 * installment's stored payment page on the desktop.
 */
import { textOf } from '../../../common/fields'
import { byItsName, byOperator } from '../../access/guards'
import { state } from '../../frame/state'
import { bookletInstallment } from '../booklet/booklet'
import { isSafeAddress } from '../tracking/recover'
import { handleDocument } from './document'

/** The page on which a customer can pay, as its provider named it. */
async function openChargePage({ installmentId }: { installmentId: number }): Promise<{ ok: true }> {
  const address = textOf(bookletInstallment(installmentId)?.booklet_payment_url)
  // An unknown installment ends here as well, since the optional chaining leaves no address that
  // could pass the check.
  if (!isSafeAddress(address)) throw new Error('O endereço da cobrança é inválido.')
  await state.desktop.openAddress(address)
  return { ok: true }
}

export const slipChannels = byOperator({
  'credit:boleto:document': handleDocument,
  'finance:charge-open': byItsName(openChargePage),
})
