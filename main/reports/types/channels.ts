export const reportTypeChannels = {}
