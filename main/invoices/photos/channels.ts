export const invoicePhotoChannels = {}
