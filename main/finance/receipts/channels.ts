/**
 * An empty table of channels, so nothing is registered through it.
 */
export const financeReceiptChannels = {}
