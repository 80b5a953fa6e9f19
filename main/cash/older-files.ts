import type { Db } from '../database/connection'

/** Older versions named the sale whose cash a movement took along only in its note. */
export function nameMovedSales(db: Db): void {
  db.exec(`
    UPDATE cash_movements
    SET sale_id = (SELECT id FROM sales WHERE number = substr(note, instr(note, ' da venda ') + length(' da venda ')))
    WHERE note LIKE 'Cancelamento da venda %' OR note LIKE 'Correção da venda %'`)
}
