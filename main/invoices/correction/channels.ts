export const invoiceCorrectionChannels = {}
