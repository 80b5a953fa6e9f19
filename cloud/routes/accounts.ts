/*
 * Answers everything about who a company is: login, registration, technician access, profile, logo
 * and the account record. The open routes need no session and end in sessionAnswer, which opens
 * one and sends its token along with the account record. The company routes work on the company
 * they are handed. Profile changes go through keepProfile into company.branding, and profileStatus
 * reads the same object to tell which fields are still missing.
 */
import { randomBytes } from 'node:crypto'
import { accountStatusRoute } from '../../common/cloud-routes'
import { documentOf } from '../../common/documents'
import { type Ask, type CompanyAsk, type CompanyRoutes, now, type OpenRoutes, Refusal, record, text } from '../ask'
import { findDevice } from '../devices'
import { hashPassword, passwordMatches, tokenHash } from '../password'
import { type Company, type Json, newCompany, type State } from '../state'
import { backupPreferences, backupPrivacy } from './backups'

export const openAccountRoutes: OpenRoutes = {
  // The service's own look, without a trade name: the program would rename the shop with one.
  'GET /api/health': ({ url }) => ({
    ok: true,
    branding: { name: 'Cloud local', tagline: 'Serviço de desenvolvimento neste computador.', siteUrl: url },
    support,
  }),
  'POST /api/auth/login': login,
  'POST /api/auth/register': register,
  // A link opens one session: its token is spent here.
  'POST /api/auth/maintenance': ({ state, body }) => {
    // The map is keyed by the hash of the token, as openMaintenance stored it, so the token that
    // arrives is hashed before the lookup.
    const link = tokenHash(text(body.token))
    const { tenantId, minutes = 0 } = state.maintenanceLinks.get(link) ?? {}
    const company = state.companies.find(one => one.tenantId === tenantId)
    // Deleted before the company is checked, so a link is used up even when its company can't be
    // found.
    state.maintenanceLinks.delete(link)
    if (!company) throw new Refusal(401, 'Este acesso técnico venceu. Gere um novo link.')
    // The time counts from the opening of the link, not from its making: a 60-minute link opened
    // at 10:00 names 11:00.
    const expiresAt = new Date(Date.now() + minutes * 60_000).toISOString()
    return { ...sessionAnswer(state, company), expiresAt, subscription: accountRecord(company) }
  },
}

/** Left away while nothing is configured: an empty one would wipe what the computer holds. */
export const fiscalPart = ({ fiscal: { config } }: Company) =>
  Object.keys(config).length > 0 ? { fiscal: { config } } : {}

export const accountRoutes: CompanyRoutes = {
  'POST /api/auth/logout': ({ state, session }) => {
    state.sessions.delete(session)
    return { ok: true }
  },
  [`POST ${accountStatusRoute}`]: ask => {
    // The session alone is not enough here: a computer without a device in the account gets a 409
    // with a code in place of the record.
    if (!findDevice(ask)) {
      throw new Refusal(409, 'Este computador ainda precisa ser autorizado nesta conta.', 'DEVICE_NOT_AUTHORIZED')
    }
    return accountRecord(ask.company)
  },
  'GET /api/company/bootstrap': ({ company }) => ({
    ok: true,
    branding: company.branding,
    companyProfileStatus: profileStatus(company),
    ...fiscalPart(company),
    serverTime: now(),
  }),
  'GET /api/branding': ({ company }) => ({ ok: true, branding: company.branding }),
  'POST /api/branding': ({ company, body }) => {
    // The profile goes first, so that removeLogo wins over a logoUrl sent in the same body.
    // keepProfile itself drops the removeLogo flag.
    keepProfile(company, body)
    if (body.removeLogo) company.branding.logoUrl = ''
    return { ok: true, branding: company.branding }
  },
  'POST /api/branding/logo': keepLogo,
  'POST /api/storefront/media-upload': ask => (ask.body.kind === 'logo' ? keepLogo(ask) : keepPicture(ask)),
  'POST /api/operator-pin/recover': ({ company, body }) => {
    const code = text(body.recoveryCode)
    // An empty code is refused before the comparison, since it would equal an empty recoveryCode.
    if (!code || code !== company.recoveryCode) throw new Refusal(422, 'Código de recuperação inválido ou vencido.')
    return { ok: true }
  },
}

/**
 * Stands below the routes that use it, which works because they read it when a request comes, not
 * while the module loads.
 */
const support = {
  whatsapp: '(11) 5550-0199',
  email: 'suporte@exemplo.test',
  message: 'Suporte de desenvolvimento',
  hours: '',
}

/**
 * Only the hash of the token is stored, with the tenant's id as its value. The plain token exists
 * just in the answer, so it can't be read back from the state later.
 */
export function openSession(state: State, company: Company): string {
  const token = randomBytes(32).toString('base64url')
  state.sessions.set(tokenHash(token), company.tenantId)
  return token
}

function login({ state, body }: Ask) {
  const email = text(body.email).toLowerCase()
  // Companies without an e-mail are skipped; otherwise a login with an empty one would find them.
  const company = state.companies.find(one => one.email && one.email === email)
  // An unknown e-mail and a wrong password get the same refusal, so the answer doesn't tell which
  // of the two it was.
  if (!company || !passwordMatches(String(body.password ?? ''), company.password)) {
    throw new Refusal(401, 'E-mail ou senha incorretos.', 'INVALID_CREDENTIALS')
  }
  return sessionAnswer(state, company)
}

function register({ state, body }: Ask) {
  const name = text(body.companyName)
  const email = text(body.email).toLowerCase()
  const password = String(body.password ?? '')
  // The checks run in this order and the first that fails is the one answered. Nothing is created
  // until all of them have passed.
  if (name.length < 2) throw new Refusal(422, 'Informe o nome da empresa.')
  if (!email.includes('@')) throw new Refusal(422, 'Informe um e-mail válido.')
  if (password.length < 8) throw new Refusal(422, 'A senha precisa ter pelo menos 8 caracteres.')
  if (!body.acceptTerms) throw new Refusal(422, 'Aceite os termos de uso para criar a conta.')
  if (state.companies.some(one => one.email === email)) {
    throw new Refusal(409, 'Já existe uma conta com este e-mail.', 'EMAIL_IN_USE')
  }
  const company = newCompany({ name, email, businessModule: text(body.businessModule) }, hashPassword(password))
  // Runs before sessionAnswer, so that the branding in the answer already holds the document,
  // phone and e-mail.
  keepProfile(company, { document: text(body.document), phone: text(body.phone), email })
  state.companies.push(company)
  return { ...sessionAnswer(state, company), accountCreated: true, message: 'Conta criada.' }
}

/**
 * Not a mere view: each call opens another session, so it should be called once for an answer.
 * accountRecord gives the same status without that effect.
 */
const sessionAnswer = (state: State, company: Company) => ({
  ok: true,
  token: openSession(state, company),
  user: { tenantId: company.tenantId, tenantName: company.name, email: company.email },
  status: accountRecord(company),
})

const accountRecord = (company: Company) => ({
  ok: true,
  active: true,
  tenantId: company.tenantId,
  companyCode: company.code,
  businessModule: company.businessModule,
  features: company.features ?? {},
  branding: company.branding,
  support,
  privacy: { operationalSyncEnabled: true, ...backupPrivacy(company) },
  backupPreferences: backupPreferences(company),
  storeNumber: '',
})

/** What is sent empty was emptied; what is not sent stays. */
export function keepProfile(company: Company, profile: Json): void {
  // These three come along with a profile but are no part of it, so they are taken out before the
  // comparison.
  const { fingerprint: _, removeLogo: __, updatedAt: ___, ...fields } = profile
  const changed = Object.entries(fields).filter(([field, value]) => company.branding[field] !== value)
  // Sending the same profile again leaves profileUpdatedAt alone, so that moment marks a real
  // change.
  if (changed.length === 0) return
  Object.assign(company.branding, Object.fromEntries(changed), { profileUpdatedAt: now() })
  // The company's name follows the trade name; when that is emptied, the last name stays.
  company.name = text(company.branding.tradeName) || company.name
}

/**
 * Counts digits and ignores punctuation: "(11) 5550-0199" gives 10, just enough for the phone rule
 * below.
 */
const digits = (value: unknown) => text(value).replace(/\D/g, '').length
/**
 * Each pair holds the name reported when a field is missing and the test that it must pass. A
 * field filled in the wrong form is reported too: the state "SP" passes, "São Paulo" does not.
 */
const profileRules: [string, (branding: Json) => boolean][] = [
  ['company_name', it => text(it.tradeName).length > 1],
  ['company_document', it => [11, 14].includes(documentOf(it.document).length)],
  ['company_phone', it => digits(it.phone) >= 10 && digits(it.phone) <= 13],
  ['company_email', it => /^\S+@\S+\.\S+$/.test(text(it.email))],
  ['company_address', it => text(it.address).length > 2],
  ['company_city', it => text(it.city).length > 1],
  ['company_state', it => text(it.state).length === 2],
  ['company_zip', it => digits(it.zipCode) === 8],
]

export function profileStatus({ branding }: Company) {
  const missing = profileRules.filter(([, holds]) => !holds(branding)).map(([field]) => field)
  return { profileComplete: missing.length === 0, missingCompanyFields: missing }
}

function keepPicture({ body, keepFile }: CompanyAsk) {
  // A data URL gives its own type and content: "data:image/webp;base64,AAAA" becomes "image/webp"
  // and "AAAA". Where the pattern doesn't match, the defaults take the whole text as base64 of a
  // PNG.
  const [, type = 'image/png', base64 = text(body.contentBase64)] =
    /^data:(image\/(?:png|jpeg|webp));base64,(.*)$/s.exec(text(body.contentBase64)) ?? []
  const bytes = Buffer.from(base64, 'base64')
  // Buffer.from skips characters that are not base64 instead of throwing, so damaged content shows
  // only as too few bytes.
  if (bytes.length < 32) throw new Refusal(422, 'A imagem enviada está vazia ou danificada.')
  return { ok: true, ...keepFile(bytes, type), syncedAt: now() }
}

function keepLogo(ask: CompanyAsk) {
  const kept = keepPicture(ask)
  // Writes the logo's address directly, not through keepProfile, so profileUpdatedAt stays as it
  // was.
  ask.company.branding = { ...record(ask.company.branding), logoUrl: kept.url }
  return { ...kept, branding: ask.company.branding, secondaryMirror: null }
}
