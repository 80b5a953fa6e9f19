import type { Db } from '../database/connection'

/** The notices look every minute for a few entries of a trail that holds years of them. */
export function installNoticeIndexes(db: Db): void {
  db.exec(`
    CREATE INDEX IF NOT EXISTS idx_audit_logs_paid_instalments ON audit_logs (id) WHERE action = 'credit.booklet_payment_auto';
    DROP INDEX IF EXISTS idx_audit_logs_paid_twice`)
}
