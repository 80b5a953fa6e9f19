import { PdvDatabase } from '../../database/connection'
import { checkFile } from '../../database/files/sqlite-file'
import { messageOf } from '../../frame/failure'

/**
 * Whether a copy in the working folder can be read to its end: "ok", or what is wrong with it. It becomes one file first,
 * with whatever was not yet written into it. Takes seconds for a large shop, so it runs beside the till.
 */
export function checkedCopy(path: string): string {
  try {
    const db = new PdvDatabase(path, { fileMustExist: true })
    try {
      db.pragma('wal_checkpoint(TRUNCATE)')
      return checkFile(db)
    } finally {
      db.close()
    }
  } catch (error) {
    return messageOf(error) || 'ilegível'
  }
}
