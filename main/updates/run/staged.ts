import { statSync } from 'node:fs'
import { messageOf } from '../../frame/failure'
import { sha256File } from '../download/installer-files'
import { installerLooksValid, updateLog } from '../files'
import type { PendingUpdateMarker, UpdateManifest } from '../records'
import { readPendingUpdate, removePendingUpdate } from '../state/marker'
import { isInstallerThere } from '../state/startup'

/** The installer that a former run has prepared for exactly this release, so that it is neither loaded nor backed up for again. */
export async function reusableStagedUpdate(manifest: UpdateManifest): Promise<PendingUpdateMarker | null> {
  const marker = readPendingUpdate()
  if (marker?.phase !== 'staged' || marker.targetVersion !== manifest.version) return null
  if (isInstallerThere(marker)) {
    try {
      const path = marker.installerPath ?? ''
      const installerSha256 = await sha256File(path)
      const installerSize = statSync(path).size
      const fits = !manifest.fileSize || manifest.fileSize === installerSize
      if (installerSha256 === manifest.sha256 && fits) return { ...marker, installerSha256, installerSize }
      updateLog(`Pacote preparado descartado: integridade diferente do manifesto ${manifest.version}.`)
    } catch (error) {
      updateLog(`Falha ao reutilizar pacote preparado: ${messageOf(error)}`)
    }
  }
  removePendingUpdate({ removeInstaller: true })
  return null
}

/** Whether this release lies installed beside the running one and only waits for the switch. */
export function isReadyToSwitch(marker: PendingUpdateMarker | null, version = marker?.targetVersion): boolean {
  return (
    marker?.phase?.toLowerCase() === 'ready_to_switch' &&
    marker.targetVersion === version &&
    installerLooksValid(marker.installedExe ?? '')
  )
}
