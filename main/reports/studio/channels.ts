export const studioChannels = {}
