export const costRepairChannels = {}
