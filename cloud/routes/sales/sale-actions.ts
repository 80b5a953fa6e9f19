/*
 * Turns the Host's wish for a sale into a command for the register that made it, and later tells
 * how that command fared. sendAction notes the command's id on the sale; lastAction looks it up
 * from there.
 */
import { type CompanyAsk, type CompanyRoutes, Refusal, text } from '../../ask'
import { hostOnly } from '../../devices'
import type { Company, Json, Sale } from '../../state'
import { deliveryOf, sendOnce } from '../commands'
import { registerName } from './sales-report'

/** What the Host wants done with a sale is done by the register that made it. */
export const saleActionRoutes: CompanyRoutes = { 'POST /api/sync/host-operations/sale-action': sendAction }

const commandTypes: Record<string, string> = {
  change_payment: 'sale.change_payment',
  fiscalize: 'sale.fiscalize',
  cancel: 'sale.cancel',
  print: 'sale.print',
}

function sendAction(ask: CompanyAsk) {
  hostOnly(ask)
  const { company, body } = ask
  // The rest of the body travels on as the command's payload; the fingerprint stays behind.
  const { fingerprint: _, syncUuid, action, ...asked } = body
  // The own-property check keeps inherited names such as 'toString' from passing as an action.
  const commandType = Object.hasOwn(commandTypes, text(action)) && commandTypes[text(action)]
  if (!commandType) throw new Refusal(422, 'Ação de venda desconhecida.')
  const sale = company.sales.get(text(syncUuid))
  if (!sale) throw new Refusal(422, 'Venda não encontrada no Cloud.')
  const payload: Json = { saleSyncUuid: sale.uuid, ...asked }
  const { id, deviceId } = sendOnce(company, sale.deviceId, commandType, payload)
  // Replaces the id of an earlier request, so the last one is remembered. keepSale copies the
  // known sale when a new record arrives, which preserves this field.
  sale.action = id
  return {
    ok: true,
    message: `Pedido enviado ao ${registerName(company, deviceId, sale.record)}.`,
    commandId: id,
    targetDeviceId: deviceId,
    pendingDeviceAck: true,
  }
}

/** What the Host asked for last, and how it went there. */
export function lastAction(company: Company, { action }: Sale) {
  // A sale nobody asked anything about has no action, matches no command and gives null.
  const command = company.commands.find(({ id }) => id === action)
  return command ? { type: command.commandType, ...deliveryOf(company, command.id) } : null
}
