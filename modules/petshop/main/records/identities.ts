import type { Db } from '../../../../main/database/connection'

/** Pets that were registered before they travelled get a name by which the other computers know them. */
export function identifyPets(db: Db): void {
  db.exec(`UPDATE customer_pets SET sync_uuid = lower(hex(randomblob(4)) || '-' || hex(randomblob(2)) || '-4'
    || substr(hex(randomblob(2)), 2) || '-a' || substr(hex(randomblob(2)), 2) || '-' || hex(randomblob(6)))
    WHERE COALESCE(sync_uuid, '') = ''`)
}
