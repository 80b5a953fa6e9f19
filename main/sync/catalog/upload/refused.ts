import { appendRuntimeLog } from '../../../frame/runtime-log'

const refused = new Set<number>()

/**
 * Products that the cloud has not taken, because another one there has their code. They are offered again with every
 * upload, so a restart forgets nothing that the next one does not say again.
 */
export const refusedByCloud = (): ReadonlySet<number> => refused

export function noteRefusal(productId: number, why: string): void {
  if (!refused.has(productId)) appendRuntimeLog(`Catálogo: o Cloud recusou o produto ${productId}: ${why}`)
  refused.add(productId)
}

export const noteAcceptance = (productId: number): boolean => refused.delete(productId)

export const forgetRefusals = (): void => refused.clear()
