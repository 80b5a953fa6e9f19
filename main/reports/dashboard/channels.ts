export const dashboardChannels = {}
