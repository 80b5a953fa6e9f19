import type { Fields } from '../../../common/fields'
import { interruptedMessage } from '../../../common/unanswered'
import type { MarketplaceRoute } from '../../../main/delivery/marketplaces'
import { rendererApi } from '../../shell/client'

export const askMarketplace = (route: MarketplaceRoute, data?: Fields): Promise<Fields> =>
  rendererApi.invoke('delivery:channel430', { route, data })

/** Keys of commands whose answer was lost. */
const unanswered = new Map<string, string>()

/**
 * The marketplace carries out a key once. After a lost answer the same step goes out with the key that it had: what was
 * done meanwhile is not done twice, and nobody hires two couriers.
 */
export async function sendCommand(command: Fields & { id: unknown; action: string }): Promise<Fields> {
  const step = `${command.id} ${command.action}`
  const requestKey = unanswered.get(step) ?? crypto.randomUUID()
  unanswered.set(step, requestKey)
  try {
    const answer = await askMarketplace('command', { ...command, requestKey })
    if (!answer.unanswered) unanswered.delete(step)
    return answer
  } catch (failure) {
    // The marketplace may have done it although the way to the program broke.
    if ((failure as Error).message !== interruptedMessage) unanswered.delete(step)
    throw failure
  }
}
