/** What a copy was made for. The days' copies replace one another, each of the others is a file of its own. */
export type BackupKind = 'automatic' | 'manual' | 'pre_update'

/** Before which change a copy was made, as its file's name has it. */
export type ChangeAhead =
  'pre_update' | 'antes-limpeza' | 'before-business-model-change' | 'antes-correcao-custos' | 'antes-restauracao'

/** A copy in the company's backup folder on this computer. */
export type LocalBackup = {
  id: string
  fileName: string
  filePath: string
  sizeBytes: number
  createdAt: string
  source: 'local'
  backupType: BackupKind
  /** Of a way back; nothing for a day's copy. */
  before?: ChangeAhead
  day: string
  restorable: true
}

/** A copy that the cloud keeps, as it lists it; older answers write their names with underscores. */
export type CloudBackupRecord = {
  id: string | number
  created_at?: string
  createdAt?: string
  size_bytes?: number
  sizeBytes?: number
  encryption_mode?: string
  encryptionMode?: string
  key_hint?: string
  keyHint?: string
  contentBase64?: string
  sha256?: string
  contentFormat?: string
}

export type BackupPolicy = {
  localDailyKeep: number
  cloudDailyUpload: number
  cloudKeep: number
  localBackupsUnaffected: true
  dailyKeep?: number
  checkpointKeep?: number
  checkpointEveryDays?: number
  tenantEnabled?: boolean
  globalEnabled?: boolean
  effectiveEnabled?: boolean
  /** Why the cloud's copies could not be listed. */
  error?: string
}

export type BackupListResult = {
  local: LocalBackup[]
  cloud: (CloudBackupRecord & { requiresRecoveryKey: boolean })[]
  lastBackupAt: string
  accountKey: string
  tenantId: string
  companyName: string
  policy: BackupPolicy
  privacy: {
    mode: 'server_aes256gcm'
    keyHint: string
    adminCanRead: true
    cloudBackupEnabled: boolean
    globalCloudEnabled: boolean
    effectiveCloudEnabled: boolean
  }
}

/** What came back of a copy, table by table. */
export type RestoredRows = {
  groups: string[]
  tables: { table: string; rows: number }[]
  rowCount: number
  skipped?: number
}

export type RestoreResult =
  { ok: true; restarting: true; message: string; selective?: RestoredRows } | { canceled: true }
