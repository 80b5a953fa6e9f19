export const invoiceArchiveChannels = {}
