/*
 * Reads what the release server publishes and brings differently named fields into one
 * OlderManifest. Three addresses are asked in turn, and an answer that lacks a version or an HTTPS
 * address counts as a failure like a broken request.
 */
import { positive } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { fetchJsonWithTimeout, releaseBase } from '../../updates/manifest/discover'
import { first } from '../../updates/manifest/normalize'
import { plainVersion } from './versions'

export type OlderManifest = {
  version: string
  url: string
  sha256: string
  size: number
  publishedAt: string
  notes: string
  source: string
}

/** One address after the other: the first sound answer counts. */
export async function readOlderManifest(): Promise<OlderManifest> {
  let failure: unknown = new Error('Manifesto de atualização indisponível.')
  for (const path of ['/updates/latest.php', '/updates/latest.json', '/api/desktop/update-manifest.php']) {
    const source = `${releaseBase()}${path}`
    try {
      const headers = { 'cache-control': 'no-cache', pragma: 'no-cache' }
      // The time in the query makes each address new, so that no cache answers with an old
      // manifest. The source is kept without it.
      return manifestOf(await fetchJsonWithTimeout(`${source}?_=${Date.now()}`, 15_000, headers), source)
    } catch (error) {
      failure = error
    }
  }
  // When all three fail, the caller sees the error of the last address; the earlier ones are
  // dropped.
  throw failure
}

/**
 * Fields at the top win over those in "release". A version "v07.1.0" becomes "7.1.0". A missing
 * hash passes here and is refused only by the download.
 */
function manifestOf(answer: unknown, source: string): OlderManifest {
  const body = recordOf(answer)
  const release = recordOf(body.release)
  const version = plainVersion(first(body, 'version', 'latest_version') || first(release, 'version'))
  const url = first(body, 'url', 'download_url', 'installerUrl') || first(release, 'url')
  if (!version || !URL.canParse(url) || new URL(url).protocol !== 'https:')
    throw new Error('Manifesto sem versão ou URL HTTPS válida.')
  return {
    version,
    url,
    sha256: (first(body, 'sha256', 'checksum') || first(release, 'sha256')).toLowerCase().replace(/^sha256:/, ''),
    size: Math.trunc(positive(first(body, 'size', 'file_size', 'fileSizeBytes') || first(release, 'size'))),
    publishedAt: first(body, 'published_at', 'updated_at', 'publishedAt') || first(release, 'published_at'),
    notes: first(body, 'notes', 'release_notes'),
    source,
  }
}
