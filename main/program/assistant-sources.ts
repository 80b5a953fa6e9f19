import { managementChannels } from '../../modules/autoparts/main/management/channels'
import { petReportChannels } from '../../modules/petshop/main/reports/channels'
import type { AssistantSources } from '../assistant/sources'
import { catalogChannels } from '../catalog/channels'
import { bookletChannels } from '../credit/booklet/channels'
import { creditChannels } from '../credit/channels'
import { customerChannels } from '../customers/channels'
import { studioChannels } from '../reports/studio/channels'
import { reportTypeChannels } from '../reports/types/channels'
import { productReportChannels } from '../reports/types/products/channels'
import { stockChannels } from '../stock/channels'

/** Where the assistant looks things up: what the screens read as well. */
export const programAssistantSources: AssistantSources = {
  'reports:run': reportTypeChannels['reports:run'],
  'reports:studio-overview': studioChannels['reports:studio-overview'],
  'reports:products-sold': productReportChannels['reports:products-sold'],
  'reports:inventory-balance': stockChannels['reports:inventory-balance'],
  'products:selection-list': catalogChannels['products:selection-list'],
  'products:get': catalogChannels['products:get'],
  'customers:picker-search': customerChannels['customers:picker-search'],
  'customer:detail': customerChannels['customer:detail'],
  'credit:summary': creditChannels['credit:summary'],
  'credit:booklet:detail': bookletChannels['credit:booklet:detail'],
  'autoparts:reports': managementChannels['autoparts:reports'],
  'petshop:reports:summary': petReportChannels['petshop:reports:summary'],
}
