import { creditDefaults } from './defaults'

export const creditChannels = {
  'credit:defaults': creditDefaults,
}
