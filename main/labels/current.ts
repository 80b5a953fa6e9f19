import { storedRecord } from '../../common/json'
import type { LabelConfig, LabelRequest } from '../../common/printing/labels'
import { getSetting, setSetting } from '../frame/settings'
import { savedConfig } from './layout'

/** How this computer last printed, with the first free place of the sheet that lies in its printer. */
export const readLabelConfig = (): Partial<LabelConfig> => storedRecord<LabelConfig>(getSetting('label_layout_v368'))

export const keepLabelConfig = (config: LabelRequest, startPosition: number): void =>
  setSetting('label_layout_v368', JSON.stringify({ ...savedConfig(config), startPosition }))
