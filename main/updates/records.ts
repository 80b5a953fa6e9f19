/** The published version, whichever way the cloud's answer was written. */
export type UpdateManifest = {
  version: string
  /** May be relative to `source`. */
  installerUrl: string
  publicUrl: string
  sha256: string
  /** 0 when none was published. */
  fileSize: number
  /** Empty for any processor. */
  architecture: string
  enabled: boolean
  mandatory: boolean
  notes: string
  sourceType: string
  releaseId: string
  updaterProtocol: number
  /** The address that answered. */
  source: string
}

export type UpdateStatus =
  | 'idle'
  | 'development'
  | 'checking'
  | 'available'
  | 'published_older'
  | 'current'
  | 'published_unavailable'
  | 'downloading'
  | 'backup'
  | 'ready'
  | 'installing'
  | 'switching'
  | 'error'

/** What the updater is doing right now, as the screens show it. */
export type UpdateState = {
  status: UpdateStatus
  currentVersion: string
  availableVersion: string
  publishedVersion: string
  relation: 'newer' | 'older' | 'equal' | 'unknown'
  message: string
  checkedAt: string | null
  source: string
  reason: string
  error: string
  mandatory: boolean
  notes: string
  publicUrl: string
  installerAvailable: boolean
  progress: number
  bytesReceived: number
  /** 0 when nobody knows it. */
  bytesTotal: number
  restartRequired?: boolean
  installRequestedAt?: string
}

/** The state as it leaves the main process. */
export type ToldUpdateState = UpdateState & { dismissedVersion: string }

/**
 * What outlives the restart: which version is on its way and how far it came. The helper program writes into the same
 * file, so a write keeps what the other side has noted.
 */
export type PendingUpdateMarker = {
  phase?: string
  targetVersion?: string
  previousVersion?: string
  installerPath?: string
  installerSha256?: string
  installerSize?: number
  installRoot?: string
  source?: string
  releaseId?: string
  preparedAt?: string
  attemptId?: string
  helperPath?: string
  launcherPath?: string
  switchHelperPath?: string
  switchLauncherPath?: string
  helperPid?: number
  helperParentPid?: number
  helperStartedAt?: string
  finalVerifiedAt?: string
  finalVerifiedSha256?: string
  finalVerifiedSize?: number
  installStartedAt?: string
  switchRequestedAt?: string
  installedExe?: string
  failedAt?: string
  automaticRetryBlocked?: boolean
  lastError?: string
  installationAttempts?: number
  checkedAfterInstallAt?: string
  recoveredAt?: string
  updatedAt?: string
}

/** The permission of an administrator for one installation, bound to company and person. */
export type UpdateAuthorizationGrant = Readonly<{ identity: string; userId: number; expires: number }>
