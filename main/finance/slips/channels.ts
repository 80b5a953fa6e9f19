/*
 * Binds the slip channels for choosing and opening to their handlers.
 */
import { byItsName } from '../../access/guards'
import { openAttachment } from './attachments'
import { chooseSlip } from './choose'

export const slipChannels = byItsName({
  'finance:boleto:choose': chooseSlip,
  'finance:attachment:open': openAttachment,
})
