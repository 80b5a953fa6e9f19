import { letOrdersOutliveCustomers } from '../../modules/gas/main/orders/older-files'
import { installDeliverySearch } from '../../modules/gas/main/report/overview'
import { seedNotificationRules } from '../../modules/petshop/main/messages/first-rules'
import { recountCredits } from '../../modules/petshop/main/plans/balance'
import { tellOldCredits } from '../../modules/petshop/main/plans/used-elsewhere'
import { identifyPets } from '../../modules/petshop/main/records/identities'
import { installPetSearch } from '../../modules/petshop/main/records/search'
import { protectOldDeviceCodes } from '../../modules/repairs/main/orders/device-code'
import { settleOldFreeParts } from '../../modules/repairs/main/orders/free-parts'
import { seedOwner } from '../access/operators/first-owner'
import { nameMovedSales } from '../cash/older-files'
import { repairScaleCodesAtOpening } from '../catalog/codes/scale-codes'
import { installCodeGuards } from '../catalog/codes/schema'
import { installComboLinks, rebuildComboLinks } from '../catalog/combos'
import { repairProducts, repairProductsLater } from '../catalog/product/repair'
import { installCatalogSearch } from '../catalog/search'
import { recordThisComputer } from '../computer/this-computer'
import { repairCancelledSaleCreditLinks } from '../credit/cancellation/repair'
import { installCreditIndexes } from '../credit/indexes'
import { rebuildCreditReceipts, seenTable } from '../credit/receive/backfill'
import { installCustomerSearch } from '../customers/schema'
import { installCatalogRevision } from '../database/caches/catalog-revision'
import { ensureProductCloudSyncUniqueIndex, separateSharedCloudKeys } from '../database/repairs/cloud-keys'
import {
  completeTableItems,
  correctDemonstrationBarcodes,
  giveVariantKeys,
  identifyReturnLines,
  leaveOldStockMovementsUnsent,
  nameInvoiceKinds,
  settleFiscalSales,
  sortProducts,
} from '../database/repairs/old-records'
import { repairEverySale, repairSales } from '../database/repairs/sales'
import { createIndexes, createTables } from '../database/schema/create'
import { hostCopyOf } from '../database/schema/history-names'
import { ensureOptionalSaleProduct } from '../database/schema/sale-items'
import { keepTerminalButtons, seedPaymentMethods } from '../database/seed/payment-methods'
import { changeSettings, insertMissingSettings, keepWindowMode, settleSettings } from '../database/seed/settings'
import type { Step } from '../database/steps'
import { installLedgerView } from '../finance/ledger/view'
import { installFinanceHistory } from '../finance/purge/history'
import { fiscalGlobalBlock } from '../fiscal/block'
import { queueForgottenSales } from '../fiscal/queue/forgotten'
import { repairLegacyNfseRoutingV1072 } from '../fiscal/settlement/repair-service-route'
import { restoreAuthorizations } from '../fiscal/settlement/restore-authorizations'
import { installNoticeIndexes } from '../notifications/indexes'
import { reviveOrderActions } from '../online-orders/outbox/send-actions'
import { syncPixAtOpening } from '../payments/pix-mode'
import { reviewInterruptedPayments } from '../payments/tef/transactions'
import { freeUnwrittenFooter } from '../printing/older-files'
import { installRecordIndexes } from '../records/indexes'
import { installDashboardIndexes } from '../reports/dashboard/indexes'
import { installReportIndexes } from '../reports/indexes'
import { announceOldContainers } from '../returns/containers/announce-old'
import { closeForgottenContainers } from '../returns/containers/deleted'
import { installReportViews } from '../returns/reports/views'
import { installCustomerKeys, renewKeysWithLetters } from '../returns/sync/snapshot/customers'
import { installProductLookup } from '../sale/pos/lookup-schema'
import { readSecondPayments } from '../sale/store/older-files'
import { installHostHistory } from '../sales-history/company-copy/schema'
import { installSalesList } from '../sales-history/list/schema'
import { storeSheetSales } from '../sales-history/sheet/store'
import { refreshLowStockAlerts } from '../stock/alerts/refresh'
import { rememberFilledShelves } from '../stock/ever-counted'
import { repairManualSupplierLinks } from '../stock/suppliers/links'
import { compactProductTombstones } from '../sync/catalog/tombstones'
import { settleInCopy } from '../sync/device/restored-copy'
import { installSyncIndexes } from '../sync/indexes'
import { installTableIndexes, keepWrittenNotes, markOldPartials } from '../tables/schema'

/** All that every subsystem does to a company's file, in the order in which it is done. */
export const programSteps: Step[] = [
  { name: 'tables', needed: true, run: createTables },
  { name: 'optional_sale_product', alone: true, run: ensureOptionalSaleProduct },
  { name: 'optional_order_customer', run: letOrdersOutliveCustomers },

  // Old rows first: what is made afterwards would refuse some of them.
  { name: 'stock_movement_outbox_version', once: '1', run: leaveOldStockMovementsUnsent },
  { name: 'products_repaired', once: '1', run: repairProducts },
  { name: 'variant_keys_given', once: '1', run: giveVariantKeys },
  { name: 'table_items_completed', once: '1', run: completeTableItems },
  { name: 'invoice_kinds_named', once: '1', run: nameInvoiceKinds },
  { name: 'fiscal_sales_settled', once: '1', run: settleFiscalSales },
  { name: 'cloud_keys_separated', once: '1', run: separateSharedCloudKeys },
  { name: 'products_sorted', once: '1', run: sortProducts },
  { name: 'demonstration_barcodes_corrected', once: '1', run: correctDemonstrationBarcodes },
  { name: 'return_lines_identified', once: '1', run: identifyReturnLines },
  { name: 'table_partials_marked', once: '1', run: markOldPartials },
  { name: 'free_repairs_settled', once: '1', run: settleOldFreeParts },
  { name: 'second_payments_read', once: '1', run: readSecondPayments },
  { name: 'moved_cash_named', once: '1', run: nameMovedSales },
  { name: 'table_notes_kept', once: '1', run: keepWrittenNotes },

  { name: 'indexes', run: createIndexes },
  { name: 'product_cloud_key_index', run: ensureProductCloudSyncUniqueIndex },
  { name: 'return_reports', run: installReportViews },
  { name: 'catalog_revision', needed: true, run: installCatalogRevision },
  { name: 'product_lookup', needed: true, fills: 'pos_ranking', run: installProductLookup },
  { name: 'product_codes', fills: 'catalog_portion_codes', run: installCodeGuards },
  { name: 'combo_links', needed: true, run: installComboLinks },
  { name: 'catalog_search', run: installCatalogSearch },
  { name: 'customer_search', run: installCustomerSearch },
  { name: 'delivery_search', run: installDeliverySearch },
  { name: 'filled_shelves', run: rememberFilledShelves },
  { name: 'pet_search', run: installPetSearch },
  { name: 'customer_keys', run: installCustomerKeys },
  { name: 'customer_keys_with_letters', once: '1', run: renewKeysWithLetters },
  { name: 'finance_history', run: installFinanceHistory },
  { name: 'finance_ledger', run: installLedgerView },
  { name: 'record_indexes', run: installRecordIndexes },
  { name: 'sync_indexes', run: installSyncIndexes },
  { name: 'notice_indexes', run: installNoticeIndexes },
  { name: 'table_indexes', run: installTableIndexes },
  { name: 'credit_indexes', run: installCreditIndexes },
  { name: 'report_indexes', run: installReportIndexes },
  { name: 'dashboard_indexes', run: installDashboardIndexes },

  { name: 'settings', needed: true, run: insertMissingSettings },
  { name: 'weight_kg_standard_v1120', once: '1', run: changeSettings({ scale_auto_add: '1' }) },
  {
    name: 'fiscal_automatic_every_sale_v1074',
    once: '1',
    run: changeSettings({ fiscal_issue_mode: 'automatic', fiscal_auto_issue: '1' }),
  },
  {
    name: 'pdv_only_mode_v1060',
    once: '1',
    run: changeSettings({
      waiter_app_enabled: '0',
      kitchen_auto_print_online: '0',
      service_charge_enabled: '0',
      active_business_model: 'market',
      business_vertical: 'retail',
      business_model: 'retail',
      storefront_pending_create: '',
      storefront_pending_create_payload: '',
      storefront_pending_config: '',
      storefront_pending_delivery_settings: '',
      storefront_pending_sync: '',
    }),
  },
  { name: 'receipt_footer_freed', once: '1', run: freeUnwrittenFooter },
  { name: 'window_mode_migrated_210', once: '1', run: changeSettings({ kiosk_default: '0' }) },
  { name: 'window_mode_migrated_220', once: '1', run: keepWindowMode },
  { name: 'settled_settings', run: settleSettings },
  { name: 'device_codes', run: protectOldDeviceCodes },
  { name: 'pet_identities', run: identifyPets },
  { name: 'pet_notification_rules', run: seedNotificationRules },

  // Reading it forgets a pause that has ended.
  { name: 'fiscal_block', run: fiscalGlobalBlock },
  { name: 'fiscal_nfse_route_repair_v1072', once: '1', run: repairLegacyNfseRoutingV1072 },
  { name: 'fiscal_authorizations_restored', run: restoreAuthorizations },

  { name: 'owner', needed: true, run: seedOwner },
  { name: 'payment_methods', needed: true, run: seedPaymentMethods },
  { name: 'terminal_buttons_kept', once: '1', run: keepTerminalButtons },
  { name: 'restored_from_other_computer', run: settleInCopy },
  { name: 'this_computer', run: recordThisComputer },
  { name: 'business_timezone_repair_version', once: '2', run: repairEverySale },
  { name: 'sales', run: repairSales },
  { name: 'sales_list', needed: true, fills: 'sales_sums', run: installSalesList },
  { name: 'host_history', needed: true, fills: hostCopyOf('sales_sums'), run: installHostHistory },
  { name: 'scale_codes_repaired', once: '1', run: repairScaleCodesAtOpening },
  { name: 'supplier_manual_link_repair505', once: '1', run: repairManualSupplierLinks },
  { name: 'combos_linked', once: '1', fills: 'combo_links523', run: rebuildComboLinks },
  { name: 'pix_method', run: syncPixAtOpening },
  { name: 'card_payments_interrupted', run: reviewInterruptedPayments },
  { name: 'order_actions_interrupted', run: reviveOrderActions },
  { name: 'credit_receipts', fills: seenTable, run: rebuildCreditReceipts },
  { name: 'cancelled_sale_credit_repair_version', once: '1', alone: true, run: repairCancelledSaleCreditLinks },
  { name: 'old_containers_announced', once: '1', run: announceOldContainers },
  { name: 'old_plan_credits_told', once: '1', run: tellOldCredits },

  { name: 'Notas fora da fila', later: queueForgottenSales },
  { name: 'Histórico de vendas importado', later: storeSheetSales },
  { name: 'Revisão dos produtos', later: repairProductsLater },
  { name: 'Revisão dos códigos de balança', later: db => [repairScaleCodesAtOpening(db)] },
  { name: 'Vasilhames de produtos excluídos', later: () => [closeForgottenContainers()] },
  { name: 'Exclusões antigas do catálogo', later: compactProductTombstones },
  // Sales of a copy may have come back, with the credits that they used.
  { name: 'Créditos de planos Pet', later: () => [recountCredits()] },
  { name: 'Alertas de estoque', later: () => [refreshLowStockAlerts()] },
]
