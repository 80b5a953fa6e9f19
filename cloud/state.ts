import { randomBytes, randomUUID } from 'node:crypto'
import type { Backup } from './routes/backups'
import type { Ticket } from './routes/help/tickets'
import type { Store } from './routes/store/store'

export type Json = Record<string, unknown>

/** One computer of a company. The first one is the Host. */
export type Device = {
  id: string
  fingerprint: string
  name: string
  alias: string
  appVersion: string
  presence: Json
  seenAt: string
  /** A new Host must first take over the company's data. */
  bootstrapRequired: boolean
  /** This computer's own fiscal environment; none while it follows the company's. */
  fiscalMode: FiscalMode | null
  /** Up to which revision it has read the whole catalog; a state file of before has none. */
  pulled?: number
}

export type FiscalMode = { training: boolean; revision: number; updatedAt: string }

/** A sale's NFC-e as the tax office has it. */
export type FiscalNote = {
  id: string
  saleId: string
  environment: 'production' | 'homologation'
  status: 'new' | 'pending' | 'rejected' | 'authorized' | 'cancelled'
  number: number
  series: string
  accessKey: string
  protocol: string
  cStat: string
  message: string
  issuedAt: string
  authorizedAt: string
  total: number
  partyName: string
  /** The shop's CNPJ. */
  issuer: string
}

type Master = {
  revision: number
  hostDeviceId: string
  snapshot: Json | null
  /** The changes after the last full upload, oldest first. */
  changes: { revision: number; delta: Json }[]
}

export type CatalogRow = {
  catalogKey: string
  revision: number
  stockRevision: number
  deleted: boolean
  updatedAt: string
  imageUrl: string
  imageSha256: string
  /** Photos of the shared library that the product shows. */
  photos: string[]
  product: Json
}

export type Movement = {
  movementKey: string
  catalogKey: string
  /** The size by one of its codes, such as "barcode:789"; empty for the product itself. */
  variantKey: string
  /** The size by its own key, where the sender named it. */
  variant?: string
  /**
   * "stock" counts pieces, "available_base" grams, millilitres or single units of an opened package, and "packages" what
   * a recipe took, as parts of a package.
   */
  measure: string
  delta: number
}

/** What the ledger remembers of a product beside its row. */
export type Shelf = {
  /** What moved lately, oldest first. */
  moves: (Movement & { revision: number; deviceId: string })[]
  /** Codes that a size had before, each with the size's own key. */
  formerCodes: Record<string, string>
  /** What moved under a code that no size has yet. */
  unplaced: Record<string, number>
}

export type Sale = {
  uuid: string
  deviceId: string
  /** As the register sent it, amounts in reais; empty while the shop shares only its stock. */
  record: Json
  /** What the sale took from stock, to be given back when it is cancelled. */
  taken: Movement[]
  /** Counts every change of any sale, so that the Host's copy misses none. */
  revision?: number
  /** What the Host wanted done with it last. */
  action?: number
}

export type CashSession = {
  deviceId: string
  localId: string
  /** As the register sent it, amounts in reais. */
  details: Json
  closeCommand: number
  closeAskedAt: string
  reviewCommand: number
}

export type Command = {
  id: number
  deviceId: string
  commandType: string
  payload: Json
  status: 'pending' | 'applied' | 'failed'
  outcome: unknown
}

export type Charge = {
  paymentId: string
  status: string
  amountCents: number
  provider: string
  externalReference: string
  copyPaste: string
  kind: 'pix' | 'card' | 'boleto'
  createdAt: string
  paidAt: string
  /** When nobody can pay it any more. */
  expiresAt?: string
  /** Of a bank slip: what is typed to pay it, its bars, and where its document is. */
  boletoLine?: string
  boletoBarcode?: string
  paymentUrl?: string
}

export type Company = {
  tenantId: string
  code: string
  name: string
  email: string
  /** Salt and scrypt hash; empty for a company that nobody can log in to by password. */
  password: string
  businessModule: string
  /** Profile and look, by the names that the program sends. */
  branding: Json
  /** The code from the customer area that lets an owner set a new PIN. */
  recoveryCode: string
  devices: Device[]
  hostDeviceId: string
  hostAssignedAt: string
  operatorClaims: Map<string, { deviceId: string; nonce: string }>
  master: Master
  catalogRevision: number
  catalog: Map<string, CatalogRow>
  movements: Set<string>
  shelves: Map<string, Shelf>
  /** While a Host sends its whole catalog anew: up to which revision it knew everybody's stock when it began. */
  replica: { deviceId: string; pulled: number } | null
  sales: Map<string, Sale>
  saleRevision: number
  cashSessions: Map<string, CashSession>
  commands: Command[]
  charges: Charge[]
  pixMode: string
  connectedProviders: string[]
  /** What was typed for each provider; a state file of before has none. */
  credentials?: Record<string, Json>
  manualPix: Json | null
  /** Rises with each decision about the two; a state file of before has none. */
  pix?: { version: number; decidedAt: { pixMode?: number; manualPix?: number } }
  fiscal: {
    config: Json
    mode: FiscalMode
    /** By environment and sale. */
    notes: Map<string, FiscalNote>
    /** How the next note is answered; empty for authorized. */
    next: string
  }
  deliverySettings: Json
  /** Made by the first who asks for it; a state file of before has none. */
  store?: Store
  /** What the company's plan switches on, beside what every company has; a state file of before has none. */
  features?: Record<string, boolean>
  /** Made by the first register that asks; a state file of before has none. */
  returns?: SharedReturns
  /** For which kinds of vehicles it has a catalog; none in a state file of before. */
  vehicleTypes?: string[]
  /** Copies of the company's databases, the newest first; none in a state file of before. */
  backups?: Backup[]
  /** The assistant was switched off; on in a state file of before. */
  assistantOff?: boolean
  /** What it asked the support; none in a state file of before. */
  tickets?: Ticket[]
  /** Live sessions to which it comes. */
  attends?: number[]
  /** The company keeps its copies to itself. */
  backupsOff?: boolean
}

/** A return or what a customer owes of containers, as all registers share it. */
export type ReturnRecord = { kind: 'obligation' | 'return'; revision: number; fields: Json }

export type SharedReturns = {
  revision: number
  /** By kind and id. */
  records: Map<string, ReturnRecord>
  /** Events that were applied. */
  events: Set<string>
  /** By type of event: refused with this text, or passed over in silence where it is empty. */
  refuses: Record<string, string>
  /** How many records a page holds at most. */
  pageSize: number
}

/** A product of the shared base, with the photos that any company may use. */
export type LibraryProduct = {
  barcode: string
  name: string
  brand?: string
  category?: string
  /** What a package holds, in words. */
  quantity?: string
  ncm?: string
  photos: string[]
}

export type State = {
  companies: Company[]
  /** SHA-256 of the token, and the company it opens. */
  sessions: Map<string, string>
  /** The same for links that let a technician in, each good for one session. */
  maintenanceLinks: Map<string, { tenantId: string; minutes: number }>
  /** By SHA-256 of the bytes. */
  files: Map<string, { type: string; base64: string }>
  library: LibraryProduct[]
  alerts: Json[]
  /** No mail leaves this computer; whether the service says that it did. */
  sendsMail: boolean
  /** When the next live session begins; none until somebody asks. */
  liveStartsAt?: string
  /** The release that the updater is offered; none means that every program is current. */
  release: Json | null
}

export const emptyState = (): State => ({
  companies: [],
  sessions: new Map(),
  maintenanceLinks: new Map(),
  files: new Map(),
  library: [],
  alerts: [],
  sendsMail: false,
  release: null,
})

export type CompanySeed = Partial<
  Pick<
    Company,
    'tenantId' | 'name' | 'email' | 'businessModule' | 'branding' | 'recoveryCode' | 'connectedProviders' | 'features'
  >
> & { password?: string }

export function newCompany(seed: CompanySeed, password: string): Company {
  const name = seed.name ?? 'Loja de Teste'
  return {
    tenantId: seed.tenantId ?? randomUUID(),
    code: randomBytes(4).toString('hex').toUpperCase(),
    name,
    email: (seed.email ?? '').trim().toLowerCase(),
    password,
    businessModule: seed.businessModule ?? 'retail',
    branding: { tradeName: name, ...seed.branding },
    recoveryCode: seed.recoveryCode ?? '',
    devices: [],
    hostDeviceId: '',
    hostAssignedAt: '',
    operatorClaims: new Map(),
    master: { revision: 0, hostDeviceId: '', snapshot: null, changes: [] },
    catalogRevision: 0,
    catalog: new Map(),
    movements: new Set(),
    shelves: new Map(),
    replica: null,
    sales: new Map(),
    saleRevision: 0,
    cashSessions: new Map(),
    commands: [],
    charges: [],
    pixMode: 'none',
    connectedProviders: seed.connectedProviders ?? [],
    manualPix: null,
    fiscal: { config: {}, mode: { training: true, revision: 0, updatedAt: '' }, notes: new Map(), next: '' },
    deliverySettings: {},
    features: seed.features,
  }
}
