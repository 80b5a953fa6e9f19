/**
 * Names the actions on a slip and the shapes of its request and answer.
 */
export type SlipAction = 'open' | 'save' | 'print' | 'whatsapp'

/** The request of "credit:boleto:document". */
export type SlipRequest = { creditSaleId: number; installmentId: number; action?: SlipAction }

/**
 * Testing `ok` tells the two apart, as a cancelled answer never carries it.
 */
export type SlipAnswer = { ok: true; filePath?: string; hint?: string } | { ok?: undefined; cancelled: true }
