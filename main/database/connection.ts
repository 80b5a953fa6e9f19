import Database from 'better-sqlite3'
import { barcodeKey, naturalKey, productCodeKey, productNameKey } from '../../common/catalog/keys'
import { noteStanding } from '../../common/fiscal/standing'
import { customerIdentity } from '../../common/people/customer-identity'
import { foldSearchText } from '../../common/text'
import { sha256 } from '../frame/sha256'

export type Db = Database.Database

/**
 * A connection that knows the program's own functions before its first statement: the schema's indexes and triggers
 * call them, so a connection without them cannot use a company's file, not even to look into it.
 */
export class PdvDatabase extends Database {
  constructor(path: string, options?: Database.Options) {
    super(path, options)
    try {
      registerFunctions(this)
    } catch (error) {
      this.close()
      throw error
    }
  }
}

function registerFunctions(db: Db): Db {
  const fixed = { deterministic: true }
  db.function('pdv_fold', fixed, foldSearchText)
  db.function('pdv_product_code_key', fixed, productCodeKey)
  db.function('pdv_barcode_key', fixed, barcodeKey)
  db.function('pdv_product_name_key', fixed, productNameKey)
  db.function('pdv_natural_key', fixed, naturalKey)
  db.function('pdv_note_standing', fixed, noteStanding)
  db.function('pdv_customer_key', fixed, (id, name, external_code, document, whatsapp, phone) =>
    sha256(customerIdentity({ id, name, external_code, document, whatsapp, phone })),
  )
  return db
}
