import type { Fields } from '../../../common/fields'
import { isRecord, recordOf } from '../../../common/json'
import type { UpdateManifest } from '../records'
import { googleDriveDirectUrl, googleDriveFileId } from './share-link'

const filled = (value: unknown): string =>
  typeof value === 'string' || typeof value === 'number' ? String(value).trim() : ''

/** What the first of these fields says that says anything. */
export const first = (fields: Fields, ...names: string[]): string =>
  names.map(name => filled(fields[name])).find(text => text) ?? ''

const count = (text: string): number => Math.max(0, Number(text)) || 0

/** The published version, whichever names the answer gives its fields. */
export function normalizeUpdateManifest(answer: unknown, source: string): UpdateManifest {
  const body = recordOf(answer)
  const release = [body.desktopRelease, body.update].find(isRecord) ?? body
  const publicUrl = first(release, 'publicUrl', 'public_url', 'downloadPage')
  const sourceType = first(release, 'sourceType', 'source_type').toLowerCase()
  const shared = sourceType === 'google_drive' || googleDriveFileId(publicUrl)
  return {
    version: first(release, 'version', 'latestVersion'),
    installerUrl:
      first(release, 'installerUrl', 'installer_url', 'downloadUrl', 'download_url') ||
      (shared ? googleDriveDirectUrl(publicUrl) : ''),
    publicUrl,
    sha256: first(release, 'sha256', 'checksum').toLowerCase(),
    fileSize: count(first(release, 'fileSizeBytes', 'fileSize', 'file_size')),
    architecture: (first(release, 'architecture', 'arch') || first(body, 'architecture', 'arch')).toLowerCase(),
    enabled: release.enabled !== false && body.enabled !== false,
    mandatory: Boolean(release.mandatory),
    notes: first(release, 'notes', 'changelog'),
    sourceType,
    releaseId: first(release, 'releaseId', 'release_id'),
    updaterProtocol: count(first(release, 'updaterProtocol', 'updater_protocol')),
    source,
  }
}
