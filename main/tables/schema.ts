import type { Db } from '../database/connection'

/** A table's last sales, and the part that a sale belongs to, are looked for among years of them. */
export function installTableIndexes(db: Db): void {
  db.exec(`
    CREATE INDEX IF NOT EXISTS sales_of_table ON sales (table_id, created_at) WHERE table_id IS NOT NULL;
    CREATE INDEX IF NOT EXISTS table_partials_sale ON table_partial_payments (partial_sale_id);
    CREATE INDEX IF NOT EXISTS table_partials_final ON table_partial_payments (final_sale_id);
    CREATE INDEX IF NOT EXISTS products_called ON products (pdv_fold(name))`)
}

/**
 * Older versions counted what guests paid ahead in the drawer of the final sale. Drawers that were closed that way keep
 * their count: there the part's own payment is the one that counts no more.
 */
export function markOldPartials(db: Db): void {
  db.exec(`UPDATE sale_payments SET table_partial_id = partial.id FROM table_partial_payments partial
    WHERE sale_payments.sale_id = partial.partial_sale_id AND partial.final_sale_id > 0
      AND partial.final_sale_id <> partial.partial_sale_id`)
}

/** How the program's own notes about a table begin. */
const ownNotes = ['Último envio', 'Comanda ', 'Conta limpa', 'Parcial ', 'Duplicada ', 'Cadastros duplicados']

/** Older versions kept what a person wrote about a table in one place with them. */
export function keepWrittenNotes(db: Db): void {
  db.prepare(
    `UPDATE restaurant_tables SET written_notes = notes
     WHERE notes <> '' AND NOT EXISTS (SELECT 1 FROM json_each(?) WHERE instr(notes, value) = 1)`,
  ).run(JSON.stringify(ownNotes))
}
