import { openAttachment } from './attachments'
import { chooseSlip } from './choose'

export const slipChannels = {
  'finance:boleto:choose': chooseSlip,
  'finance:attachment:open': openAttachment,
}
