export const invoiceEntryChannels = {}
