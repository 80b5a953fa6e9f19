export const productReportChannels = {}
