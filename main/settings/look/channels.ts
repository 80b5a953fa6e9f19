import { byOwner, onHost } from '../../access/guards'
import { readLocalColors, saveLocalColors } from './local-colors'
import { saveShortcuts } from './shortcuts'

const keys = 'Os atalhos e ações rápidas'

export const lookChannels = {
  'appearance:local:get': readLocalColors,
  'appearance:local:save': saveLocalColors,
  'settings:shortcuts-save': byOwner(`alterar ${keys.toLowerCase()}`, onHost(keys, saveShortcuts)),
}
