export const reportDocumentChannels = {}
