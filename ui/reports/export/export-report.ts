export type ExportChannel =
  | 'reports:export-xlsx'
  | 'reports:print-generic'
  | 'reports:export-pdf'
  | 'reports:share-whatsapp'
  | 'reports:share-file'

/** Asks for the open report once more, whole, and hands it on. While nothing answers, the dialog has no button for it. */
export const exportReport = undefined as ((channel: ExportChannel) => Promise<void>) | undefined
