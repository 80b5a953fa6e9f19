import { byOperator, byOwnerOnHost } from '../../access/guards'
import { choosePhotoPages } from './choose'
import { originalPhotoPages, previewPhotoPages } from './images'
import { parsePhotoPages } from './parse'
import { readPhotoPage } from './read'

const reading = 'A leitura de notas por fotos'

export const invoicePhotoChannels = byOperator({
  'purchase:photos:choose': byOwnerOnHost(reading, choosePhotoPages),
  'purchase:photos:read': byOwnerOnHost(reading, readPhotoPage),
  'purchase:photos:parse': byOwnerOnHost(reading, parsePhotoPages),
  'purchase:photos:preview': byOwnerOnHost(reading, previewPhotoPages),
  'purchase:photos:originals': originalPhotoPages,
})
