import { company, computer } from '../kinds'

/** How the program itself behaves, and what it tells people. */
export const programSettings = {
  kiosk_default: company.off,
  kiosk_strict: company.on,
  crash_recovery_enabled: computer.on,
  auto_update_enabled: computer.on,
  cache_cleanup_weekly_enabled: computer.on,
  operational_sync_enabled: computer.on,

  notification_center_enabled: company.on,
  notification_sound_enabled: company.on,
  notification_failures_enabled: company.on,
  notification_orders_enabled: company.on,
  notification_reminders_enabled: company.on,
  notification_payable_enabled: company.on,
  notification_receivable_enabled: company.on,
  notification_stock_enabled: company.on,
  reminder_notifications_enabled: company.on,
}
