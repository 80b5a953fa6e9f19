import type { Db } from '../database/connection'

/** The notices look every minute for the few instalments that paid themselves, in a trail with years of entries. */
export function installNoticeIndexes(db: Db): void {
  db.exec(
    "CREATE INDEX IF NOT EXISTS idx_audit_logs_paid_instalments ON audit_logs (id) WHERE action = 'credit.booklet_payment_auto'",
  )
}
