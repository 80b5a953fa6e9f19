/*
 * Maps the booklet's channel names to their handlers and wraps the whole map in byOperator. Saving
 * the settings goes through onHost as well, while reading them does not.
 */
import { byOperator, onHost } from '../../access/guards'
import { creditBookletAdmin } from './admin'
import { creditBookletDetail } from './booklet'
import { creditInstallmentPix } from './installment-pix'
import { creditBookletSettingsData, saveCreditBookletSettings } from './settings'

export const bookletChannels = byOperator({
  'credit:booklet:settings': creditBookletSettingsData,
  'credit:booklet:settings-save': onHost('As configurações do carnê', saveCreditBookletSettings),
  'credit:booklet:detail': creditBookletDetail,
  'credit:booklet:admin': creditBookletAdmin,
  'credit:installment-pix': creditInstallmentPix,
})
