import { basename } from 'node:path'
import { sharedRun } from '../../../../common/shared-run'
import { readPhotoSignature } from '../../../catalog/images/photo-signature'
import { downloadSharedCatalogImage, sharedCatalogImagePathMatchesHash } from '../../../catalog/images/shared-photo'
import { deviceRoleState } from '../../../computer/role'
import { statement } from '../../../database/statements'
import { messageOf } from '../../../frame/failure'
import { appendRuntimeLog } from '../../../frame/runtime-log'
import { getSetting } from '../../../frame/settings'
import { state } from '../../../frame/state'
import { tenantContextChanged, tenantRequestContext } from '../../../frame/tenant-context'
import { clearProductPages } from '../../../sale/pos/page-cache'
import { nobodyAtTheTill } from './idle'
import { PhotoRound, type StoredPhoto } from './photo-round'

export type PhotoRepair = {
  ok: boolean
  repaired: number
  /** Photos that this pass could not fetch. */
  pending: number
  /** Zero when every photo of the catalog is here. */
  remaining: number
  /** Somebody is at the till; it goes on later. */
  deferred?: true
  accountChanged?: true
}

const mostLookedAt = 1000
const atOnce = 100

/** Photos of the shared catalog come as their Host sent them. */
const sentByHost = { jpeg: true }

/** Fetches the photos that this computer lacks, some in each pass, for as long as its company is open. */
export class MissingPhotos {
  readonly #db = state.db
  readonly #context = tenantRequestContext()
  readonly #round = new PhotoRound("COALESCE(cloud_image_url, '') <> '' AND COALESCE(cloud_image_hash, '') <> ''")
  /** The catalog when this round began, and how many of its photos could not be fetched since. */
  #revision = getSetting('catalog_cloud_revision')
  #waiting = 0
  readonly #run = sharedRun<PhotoRepair>()

  isCurrent(): boolean {
    return state.databaseOpen && state.db === this.#db && !tenantContextChanged(this.#context)
  }

  /** One pass with at most so many downloads. Who asks while one is under way shares it. */
  run(limit: number): Promise<PhotoRepair> {
    return this.#run.join(() => this.#pass(Math.max(1, limit)))
  }

  async #pass(limit: number): Promise<PhotoRepair> {
    let [repaired, failed, lookedAt] = [0, 0, 0]
    const result = (remaining = Math.max(1, this.#waiting)) => ({ ok: true, repaired, pending: failed, remaining })
    try {
      while (repaired + failed < limit && lookedAt < mostLookedAt) {
        const photos = this.#round.next(atOnce)
        if (!photos.length) return result(this.#endRound())
        for (const photo of photos) {
          if (!nobodyAtTheTill()) return { ...result(), deferred: true }
          const outcome = await this.#look(photo)
          if (!this.isCurrent()) return { ok: true, repaired, pending: 0, remaining: 1, accountChanged: true }
          this.#round.passed(photo)
          lookedAt++
          if (outcome === 'fetched') repaired++
          if (outcome === 'missing') {
            failed++
            this.#waiting++
          }
          if (repaired + failed >= limit || lookedAt >= mostLookedAt) break
        }
      }
      return result()
    } finally {
      if (repaired) clearProductPages()
    }
  }

  /** What is still missing. A photo that came meanwhile may lie behind, so then there is another round. */
  #endRound(): number {
    const revision = getSetting('catalog_cloud_revision')
    const remaining = this.#waiting || Number(revision !== this.#revision)
    this.#revision = revision
    this.#waiting = 0
    return remaining
  }

  async #look(photo: StoredPhoto): Promise<'here' | 'fetched' | 'missing' | 'changed'> {
    if (await isHere(photo)) return 'here'
    try {
      const path = await downloadSharedCatalogImage(photo.cloud_image_url, photo.cloud_image_hash, sentByHost)
      if (!path) return 'missing'
      const signature = await readPhotoSignature(path)
      return this.isCurrent() && keep(photo, path, signature) ? 'fetched' : 'changed'
    } catch (error) {
      if (this.isCurrent()) appendRuntimeLog(`Foto ${photo.id} aguardando download: ${messageOf(error)}`)
      return 'missing'
    }
  }
}

/** A Host's own photo is the one that counts, whatever the cloud has. */
async function isHere({ image_path: path, cloud_image_hash: hash, cloud_image_signature: known }: StoredPhoto) {
  const { role } = deviceRoleState()
  const signature = await readPhotoSignature(path)
  if (!signature) return false
  if (role !== 'terminal') return true
  // A file that was fetched is named by its content: untouched since then, it need not be read again.
  if (signature === known && basename(path).startsWith(hash.toLowerCase())) return true
  return sharedCatalogImagePathMatchesHash(path, hash, sentByHost)
}

/** Unless somebody chose another photo, or the cloud has another one, while this one was on its way. */
function keep(photo: StoredPhoto, path: string, signature: string): boolean {
  const { db } = state
  return db.transaction(() => {
    const { changes } = statement(
      db,
      `UPDATE ${photo.table} SET image_path = @path, cloud_image_signature = @signature
       WHERE id = @id AND COALESCE(cloud_image_url, '') = @cloud_image_url
         AND COALESCE(cloud_image_hash, '') = @cloud_image_hash AND COALESCE(image_path, '') = @image_path
         AND COALESCE(cloud_image_signature, '') = @cloud_image_signature`,
    ).run({ ...photo, path, signature })
    // What the Host tells of a variant names its photo's file, so the cloud must hear of the new one.
    if (changes && photo.table === 'product_variants' && deviceRoleState().role !== 'terminal')
      statement(db, "UPDATE products SET cloud_payload_hash = '' WHERE id = ?").run(photo.product_id)
    return changes > 0
  })()
}
