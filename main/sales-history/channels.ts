import { byOperator } from '../access/guards'
import { cancelChannels } from './cancel/channels'
import { correctionChannels } from './corrections/channels'
import { saleDetail } from './detail'
import { salesListChannels } from './list/channels'
import { shareSaleByWhatsApp } from './share/whatsapp'
import { salesSheetChannels } from './sheet/channels'

/** Every operation on stored sales. Each folder beside this file adds its own object. */
export const salesHistoryChannels = byOperator({
  'sales:detail': saleDetail,
  'sales:share-whatsapp': shareSaleByWhatsApp,
  ...salesListChannels,
  ...salesSheetChannels,
  ...cancelChannels,
  ...correctionChannels,
})
