import { positive, textOf } from '../../../common/fields'
import { recordOf } from '../../../common/json'
import { first } from '../../sales-history/company-copy/told'
import { fetchJsonWithTimeout, releaseBase } from '../../updates/manifest/discover'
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
      return manifestOf(await fetchJsonWithTimeout(`${source}?_=${Date.now()}`, 15_000, headers), source)
    } catch (error) {
      failure = error
    }
  }
  throw failure
}

function manifestOf(answer: unknown, source: string): OlderManifest {
  const body = recordOf(answer)
  const release = recordOf(body.release)
  const version = plainVersion(textOf(first(body, 'version', 'latest_version') ?? release.version))
  const url = textOf(first(body, 'url', 'download_url', 'installerUrl') ?? release.url)
  if (!version || !URL.canParse(url) || new URL(url).protocol !== 'https:')
    throw new Error('Manifesto sem versão ou URL HTTPS válida.')
  return {
    version,
    url,
    sha256: textOf(first(body, 'sha256', 'checksum') ?? release.sha256)
      .toLowerCase()
      .replace(/^sha256:/, ''),
    size: Math.trunc(positive(first(body, 'size', 'file_size', 'fileSizeBytes') ?? release.size)),
    publishedAt: textOf(first(body, 'published_at', 'updated_at', 'publishedAt') ?? release.published_at),
    notes: textOf(first(body, 'notes', 'release_notes')),
    source,
  }
}
