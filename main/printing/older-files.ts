import type { Db } from '../database/connection'

/** Older versions began with the usual words as this computer's own footer, and so kept the company's message off the paper. */
export function freeUnwrittenFooter(db: Db): void {
  db.exec(`
    UPDATE settings SET value = ''
    WHERE key = 'printer_receipt_footer' AND value = 'Obrigado pela preferência!'`)
}
