/** What lies on the scale, or why that is not known. */
export type ScaleReading = {
  valid: boolean
  /** In kilograms. */
  weight: number | null
  stable: boolean
  status: ReadingStatus
  /** Nothing has been heard for too long. */
  stale?: boolean
  receivedAt: string | null
  /** The same as long as nothing changes. */
  readingId: string | null
  /** One weighing. The next one begins when the scale has shown zero. */
  cycleId: string | null
  /** Goods may go into the sale without a key. */
  autoAdd?: boolean
  port?: string
  protocol?: ScaleProtocol
  /** What the scale itself says about stability; null when it says nothing. */
  explicitStable?: boolean | null
  /** In kilograms. */
  tare?: number | null
}

export type ReadingStatus =
  'stable' | 'unstable' | 'negative' | 'zeroing' | 'overload' | 'waiting' | 'disconnected' | 'error' | 'stale'

export type ScaleProtocol = 'urano_pop' | 'p05a' | 'p05b' | 'p06' | 'p07' | 'ascii' | 'numeric' | 'framed'

/** Whether there is a scale, how it is spoken to, and what a search for one is doing. */
export type ScaleStatus = {
  enabled: boolean
  mode: 'barcode' | 'serial' | 'manual'
  profile: string
  /** The profile as people read it. */
  model: string
  baudRate: number
  parity: SerialParity
  connected: boolean
  port: string
  lastReading: ScaleReading
  /** A sentence for the operator, or empty. */
  lastError: string
  detecting: boolean
  progress: ScaleSearchProgress | null
  detectionError: string
  /** False: this installation cannot use serial ports. Missing in what the scale's own pushes say. */
  serialAvailable?: boolean
}

export type ScaleSearchProgress = { port: string; baudRate: number; parity: SerialParity; attempt: number }
export type SerialParity = 'none' | 'even' | 'odd' | 'mark' | 'space'

/** How each kind of scale is called. The equipment screen offers these. */
export const scaleProfiles = {
  auto: 'Protocolos compatíveis',
  prix_8217: 'Toledo / Prix 8217',
  prix_3_plus: 'Toledo / Prix 3 Plus',
  urano_std: 'Urano UDC (Std01–Std05)',
  urano_pop: 'Urano POP-S / POP-Z (USE-P2)',
  ascii: 'ASCII com unidade / ST-US',
  generic: 'Texto numérico configurável',
} as const

export type ScalePort = {
  path: string
  manufacturer: string
  serialNumber: string
  vendorId: string
  productId: string
  friendlyName: string
}

/** The till keeps the last status and the last reading in one record. */
export type TillScale = Partial<ScaleStatus & ScaleReading>
