import { statSync } from 'node:fs'
import { basename } from 'node:path'
import { sharedRun } from '../../../common/shared-run'
import { now } from '../../frame/clock'
import { programVersion } from '../../frame/program-version'
import { state } from '../../frame/state'
import { assertUpdateLaunchAllowed } from '../authorization'
import { cacheFile, sha256File } from '../download/installer-files'
import { autoUpdateDirectory, installerLooksValid, smallestProgram, updateLog } from '../files'
import { processExists } from '../helper/processes'
import type { PendingUpdateMarker, UpdateAuthorizationGrant } from '../records'
import { backUpBefore, closeForUpdate, handOver } from './hand-over'

/** Two helpers at a time would install over each other: whoever comes second gets the first one's result. */
const handingOver = sharedRun<true>()

/** Whether the program is about to hand over to the helper. */
export const updateInstallInFlight = (): boolean => handingOver.current() !== null

/** Hands the staged installer to the helper program; then this one closes. */
export async function launchStagedUpdate(marker: PendingUpdateMarker, grant: UpdateAuthorizationGrant): Promise<true> {
  assertUpdateLaunchAllowed(marker.targetVersion ?? '', grant)
  return handingOver.join(() => performStagedUpdate(marker, grant))
}

/** Closes the program for a version that is installed already. */
export async function launchPreparedVersion(
  marker: PendingUpdateMarker,
  grant: UpdateAuthorizationGrant,
): Promise<true> {
  assertUpdateLaunchAllowed(marker.targetVersion ?? '', grant)
  return handingOver.join(() => performSwitch(marker, grant))
}

const exeName = (path: string): string => basename(path) || basename(state.desktop.folder('executable'))

async function performStagedUpdate(marker: PendingUpdateMarker, grant: UpdateAuthorizationGrant): Promise<true> {
  if (process.platform !== 'win32')
    throw new Error('A instalação automática deste pacote está disponível somente no Windows.')
  const { targetVersion = '' } = marker
  const installer = await checkedInstaller(marker)
  await backUpBefore('instalação')
  const { receipt, scripts } = await handOver({
    marker,
    grant,
    told: {
      exeName: exeName(''),
      installerPath: installer.path,
      expectedSha256: installer.sha256,
      expectedSize: installer.size,
    },
    noted: scripts => ({
      phase: 'awaiting_app_exit',
      ...scripts,
      finalVerifiedAt: now(),
      finalVerifiedSha256: installer.sha256,
      finalVerifiedSize: installer.size,
      installStartedAt: now(),
      previousVersion: programVersion(),
    }),
  })
  if (!processExists(receipt.helperPid))
    throw new Error(
      'O auxiliar confirmou o recebimento, mas encerrou antes do fechamento do PDV. Tente novamente; o caixa continua aberto.',
    )
  updateLog(
    `Auxiliar independente ${receipt.helperPid} assumiu a atualização ${targetVersion}. Ao fechar o PDV, ele abrirá o instalador e depois o EXE novo. ` +
      `Integridade final ${installer.sha256}. Launcher: ${scripts.launcherPath}. Helper: ${scripts.helperPath}`,
  )
  closeForUpdate(
    targetVersion,
    `Instalador ${targetVersion} pronto. Fechando o PDV para abrir o EXE e concluir a atualização.`,
  )
  return true
}

async function performSwitch(marker: PendingUpdateMarker, grant: UpdateAuthorizationGrant): Promise<true> {
  if (process.platform !== 'win32')
    throw new Error('A troca automática desta versão está disponível somente no Windows.')
  const { targetVersion = '', installedExe = '' } = marker
  if (!installerLooksValid(installedExe))
    throw new Error('A nova versão preparada não foi encontrada. Baixe a atualização novamente.')
  await backUpBefore('reabertura')
  const { receipt } = await handOver({
    marker,
    grant,
    told: { switchOnly: true, installedExe, exeName: exeName(installedExe) },
    noted: ({ helperPath, launcherPath }) => ({
      phase: 'ready_to_switch',
      switchHelperPath: helperPath,
      switchLauncherPath: launcherPath,
      switchRequestedAt: now(),
    }),
  })
  if (!processExists(receipt.helperPid))
    throw new Error(
      'O auxiliar confirmou a troca, mas encerrou antes do fechamento do PDV. Abra o aplicativo novamente e tente atualizar.',
    )
  closeForUpdate(
    targetVersion,
    `Versão ${targetVersion} pronta. Fechando somente para abrir o pacote novo já instalado.`,
  )
  return true
}

/** The staged installer, once more: since its download it lay where every program of this person may write. */
async function checkedInstaller(marker: PendingUpdateMarker): Promise<{ path: string; sha256: string; size: number }> {
  const { installerPath: path = '', installerSize: size = 0 } = marker
  if (!path || !cacheFile(autoUpdateDirectory(), path) || !installerLooksValid(path))
    throw new Error('O instalador preparado não foi encontrado ou está inválido.')
  const sha256 = (marker.installerSha256 ?? '').toLowerCase()
  if (!/^[0-9a-f]{64}$/.test(sha256) || size < smallestProgram)
    throw new Error('O marcador da atualização não contém SHA-256 e tamanho válidos. Baixe o pacote novamente.')
  const found = statSync(path).size
  if (found !== size) throw new Error(`O tamanho do instalador mudou antes da execução (${found} de ${size} bytes).`)
  if ((await sha256File(path)) !== sha256)
    throw new Error('O SHA-256 do instalador mudou antes da execução. A instalação foi bloqueada por segurança.')
  return { path, sha256, size }
}
