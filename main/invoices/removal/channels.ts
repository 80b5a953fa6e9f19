export const invoiceRemovalChannels = {}
