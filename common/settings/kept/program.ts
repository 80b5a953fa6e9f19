import { computer } from '../kinds'

/** What the program remembers on this computer. */
export const programRecords = {
  first_admin_pin_pending: computer.hidden(),
  first_admin_pin_provision_state: computer.hidden(),
  first_admin_pin_set_at: computer.hidden(),
  onboarding_repaired_at: computer.text(),
  operator_pin_tenant_id: computer.hidden(),
  operator_sync_confirmed_at: computer.text(),
  operator_sync_error: computer.text(),
  operator_sync_pending: computer.hidden(),
  host_operators_ready: computer.text(),
  host_operators_revision: computer.text(),
  host_operators_synced_at: computer.moment(),
  pin_login_sync_last_at: computer.hidden(),
  pin_login_sync_last_attempt_at: computer.hidden(),
  pin_login_sync_last_error: computer.hidden(),
  pin_login_sync_last_status: computer.hidden(),
  admin_operator_lease_key: computer.hidden(),
  admin_operator_lease_nonce: computer.hidden(),
  secure_local_price_schedule_secret533: computer.hidden(),
  /** Where it lay before it was protected. */
  local_price_schedule_secret533: computer.hidden(),

  last_route: computer.text('/'),
  last_screen: computer.text('login'),
  window_bounds: computer.json(''),
  'local_appearance484_*': computer.json(),
  'local_pos_display_preferences_*': computer.json(),
  'local_team_notices_*': computer.json(),
  quote_last_notification_date: computer.text(''),
  expiry_last_notification_date: computer.text(''),
  credit_last_notification_date: computer.text(''),
  credit_booklet_overdue_last_scan_date: computer.text(''),
  delivery_last_auto_print_order: computer.text(''),
  restaurant_tables_default_seeded_r2121: computer.text(),
  restaurant_tables_duplicates_repaired_r2121: computer.text(),
  printer_last_default_name: computer.text(),
  printer_driver_identity: computer.text(),
  printer_driver_identity_for: computer.text(),
  /** How labels were last printed. */
  label_layout_v368: computer.json(),
  /** From which place on each kind of label sheet is free. */
  label_sheet_places: computer.json(),
  /** Label models that were saved at a terminal. */
  label_own_profiles: computer.json(),

  data_revision: computer.text('0'),
  data_revision_reason: computer.text(),
  automatic_demo_catalog: computer.text(),
  category_initial_state: computer.text(),
  catalog_initial_state: computer.text(),
  database_stable_path: computer.text(),
  database_recovered_from: computer.text(),
  database_recovered_at: computer.text(),
  database_replaced_empty: computer.text(),
  database_restored_at: computer.text(),
  database_program_version: computer.text(),
  cache_cleanup_last_at: computer.text(''),
  cache_cleanup_last_result: computer.json(''),

  /** A company's backups: the ending names its account. */
  last_backup_at: computer.text(''),
  'last_backup_at_*': computer.text(),
  'last_local_backup_day_*': computer.text(),
  'last_cloud_backup_day_*': computer.text(),
  'backup_folder_migrated_v620_*': computer.text(),
  /** When the day's copy left for the cloud without an answer so far. */
  'cloud_backup_waiting_since_*': computer.text(),
  'secure_backup_recovery_key_*': computer.hidden(),
  /** Where it lay before it was protected. */
  backup_recovery_key: computer.hidden(''),
  'backup_recovery_key_*': computer.hidden(),
  /** Whether copies may leave the shop, as was last decided or heard here. */
  cloud_backup_enabled_local: computer.text(),

  /** Videos, guides and live sessions as the maker's site last told of them. */
  tutorials_cache_json: computer.bulk,
  tutorials_cache_updated_at: computer.moment(),

  /** The version whose notice somebody closed. */
  update_dismissed_version: computer.text(),
  update_dismissed_at: computer.text(),

  /** How far old sales are put right. The other repairs have their names in `main/program/steps.ts`. */
  business_timezone_repair_version: computer.text(),
  sales_repaired_up_to: computer.text(),
  supplier_manual_link_repair505_count: computer.text(),

  /** The makers' pages for the network scale's own program and for the scale's driver; without one, nothing leads there. */
  scale_load_program_url: computer.text(),
  scale_driver_url: computer.text(),
}
