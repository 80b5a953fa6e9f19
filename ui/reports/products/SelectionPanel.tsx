/** What a report about products is put together from. It fills the dialog while somebody chooses. */
export const ReportSelectionPanel = () => null
