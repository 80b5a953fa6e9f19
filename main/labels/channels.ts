import { byOperator } from '../access/guards'
import { saveLabelProfile } from './models'
import { saveLabelPdf } from './paper/pdf'
import { printLabels } from './paper/print'
import { labelProducts, previewLabels } from './preview'
import { labelSettings, saveLabelPosition } from './settings'

/** Whoever puts goods on the shelves labels them: no right is asked for, and any computer prints. */
export const labelChannels = byOperator({
  'labels:settings': labelSettings,
  'labels:products': labelProducts,
  'labels:preview': previewLabels,
  'labels:profile-save': saveLabelProfile,
  'labels:position-save': saveLabelPosition,
  'labels:print': printLabels,
  'labels:export-pdf': saveLabelPdf,
})
