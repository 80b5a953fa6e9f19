import { forgetVehicleDownloads } from '../../modules/autoparts/main/vehicles/download/whole'
import { forgetBranchTexts } from '../../modules/branches/main/records/texts'
import { forgetApprovals } from '../access/approvals'
import { leaveTill } from '../access/till/sessions'
import { forgetConversations } from '../assistant/conversations'
import { forgetAutomaticBackup } from '../backup/daily'
import { forgetCatalogTexts } from '../catalog/search'
import { forgetBookletRefresh } from '../credit/tracking/background'
import { forgetCustomerImports } from '../customers/import/channels'
import { forgetFinanceSheets } from '../finance/sheets/import/preview'
import { forgetFiscalIssues } from '../fiscal/locks'
import { forgetFiscalModeReads } from '../fiscal/mode/pull'
import { forgetFiscalQueueRun } from '../fiscal/queue/run'
import { forgetProductImages } from '../frame/images/store'
import { forgetPhotoPages } from '../invoices/photos/pages'
import { forgetLabelPrint } from '../labels/paper/print'
import { forgetOrderActions } from '../online-orders/outbox/send-actions'
import { endReadings } from '../reports/reading/beside'
import { forgetCreditAttempts } from '../returns/money/vouchers/attempts'
import { forgetProductPages } from '../sale/pos/page-cache'
import { forgetSearchIndex } from '../sale/pos/search-index'
import { forgetCompanySales } from '../sales-history/list/company/view'
import { forgetScaleLoad } from '../scales/load/background'
import { forgetScale } from '../scales/serial'
import { resetCloudRequests } from '../server/memory'
import { forgetQueuedPublishing } from '../storefront/catalog/product-queue'
import { forgetPublishing } from '../storefront/catalog/publish'
import { forgetPhotoAudit } from '../sync/catalog/photos/audit'
import { forgetPhotoRepair } from '../sync/catalog/photos/repair'
import { forgetCatalogUpload } from '../sync/catalog/upload/forget'
import { forgetBackgroundSync } from '../sync/cycle/background'
import { forgetHostHistory } from '../sync/history/recovery'
import { forgetHostMasterSync } from '../sync/people/host-master'
import { forgetPriorityMasterSync } from '../sync/people/priority-controller'
import { forgetLocalPush } from '../sync/push/local-data'
import { forgetUpdateGrants } from '../updates/authorization'
import { forgetMessages } from '../whatsapp/outbox/drain'
import { forgetReminderScan } from '../whatsapp/reminders/scan'

/** What each subsystem must forget when another company is opened: caches, running reads, pending timers. */
export const programResets: (() => void)[] = [
  forgetBackgroundSync,
  forgetCatalogUpload,
  forgetPhotoAudit,
  forgetPhotoRepair,
  forgetLocalPush,
  forgetPriorityMasterSync,
  forgetHostMasterSync,
  forgetHostHistory,
  leaveTill,
  resetCloudRequests,
  forgetProductImages,
  forgetProductPages,
  forgetSearchIndex,
  forgetCatalogTexts,
  forgetFiscalModeReads,
  forgetFiscalIssues,
  forgetFiscalQueueRun,
  forgetApprovals,
  forgetAutomaticBackup,
  forgetCompanySales,
  forgetCustomerImports,
  forgetFinanceSheets,
  forgetPhotoPages,
  forgetLabelPrint,
  forgetBookletRefresh,
  forgetCreditAttempts,
  forgetOrderActions,
  forgetPublishing,
  forgetQueuedPublishing,
  forgetScaleLoad,
  endReadings,
  forgetScale,
  forgetUpdateGrants,
  forgetMessages,
  forgetReminderScan,
  forgetConversations,
  forgetVehicleDownloads,
  forgetBranchTexts,
]
