/*
 * Binds the look channels to their handlers, with the shortcuts save behind a second guard for
 * owner and Host.
 */
import { byOperator, byOwnerOnHost } from '../../access/guards'
import { readLocalColors, saveLocalColors } from './local-colors'
import { saveShortcuts } from './shortcuts'

export const lookChannels = byOperator({
  'appearance:local:get': readLocalColors,
  'appearance:local:save': saveLocalColors,
  'settings:shortcuts-save': byOwnerOnHost('Os atalhos e ações rápidas', saveShortcuts),
})
