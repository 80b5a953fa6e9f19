import { randomBytes } from 'node:crypto'
import { textOf } from '../../../common/fields'
import { recordOf, storedRecord } from '../../../common/json'
import { changePeople } from '../../access/operators/change-people'
import { missingRoute } from '../../access/server/answer'
import { type CloudRecord, serverRequest } from '../../access/server/request'
import { revokeLocalAdminSession } from '../../access/till/single-device'
import { activeTenantId } from '../../database/companies/active-account'
import { assertOperatorPinTenant } from '../../database/companies/pin-company'
import { users } from '../../database/schema/shop'
import { statement } from '../../database/statements'
import { insertRow, updateRow } from '../../database/write-row'
import { now } from '../../frame/clock'
import { Failure, messageOf } from '../../frame/failure'
import { appendRuntimeLog } from '../../frame/runtime-log'
import { deviceFingerprint, getSetting, setSetting } from '../../frame/settings'
import { state } from '../../frame/state'
import { assertTenantRequestContext, tenantRequestContext } from '../../frame/tenant-context'
import { deviceRoleState, saveDeviceRoleState } from '../device/device-role'

/** The Host's people and PINs: every terminal holds exactly these. */
type HostOperator = { [column: string]: unknown }
type OperatorState = { ready?: unknown; revision?: unknown; operators?: unknown; operatorHash?: unknown }

export type OperatorSync = {
  ok: boolean
  skipped?: boolean
  reason?: string
  offline?: boolean
  pending?: boolean
  initialPinRequired?: boolean
  host?: boolean
  revision?: number
  operators?: number
  operatorHash?: unknown
  error?: string
}

/** An answer that names another company is thrown away before anything is read from it. */
export function assertCloudTenantResponse<Answer extends CloudRecord>(answer: Answer, what = 'sincronização'): Answer {
  const expected = getSetting('tenant_id').trim() || activeTenantId()
  const answered = String(answer.tenantId ?? answer.tenant_id ?? '').trim()
  if (expected && answered && expected !== answered)
    throw new Failure(
      'CLOUD_TENANT_MISMATCH',
      `Proteção de contas: o Cloud respondeu ${what} de outra empresa. A resposta foi descartada.`,
    )
  return answer
}

const operatorsOf = (state: OperatorState): HostOperator[] =>
  Array.isArray(state.operators) ? state.operators.filter(row => typeof row === 'object' && row !== null) : []

/** The company's people as the cloud holds them; an older cloud has them only within the whole master copy. */
export async function readAccountOperatorState({
  fresh = false,
} = {}): Promise<CloudRecord & { operatorState: OperatorState }> {
  const context = tenantRequestContext()
  const query = `?fingerprint=${encodeURIComponent(deviceFingerprint())}${
    fresh ? `&_fresh=${Date.now()}-${randomBytes(4).toString('hex')}` : ''
  }`
  const read = async (path: string, what: string) => {
    const answer = await serverRequest(path + query, {
      timeout: 30_000,
      retries: 1,
      cacheTtl: 0,
      priority: 'realtime',
      requireFresh: true,
    })
    assertTenantRequestContext(context)
    return assertCloudTenantResponse(answer, what)
  }

  try {
    const answer = await read('/api/sync/master/operators', 'funcionários e PINs')
    const operatorState: OperatorState = recordOf(answer.operatorState)
    if (operatorState.ready === true && operatorsOf(operatorState).length) return { ...answer, operatorState }
  } catch (error) {
    if (!missingRoute(error)) throw error
  }

  const answer = await read('/api/sync/master', 'cópia de funcionários do Host')
  const master = recordOf(answer.master)
  if (typeof master.ready !== 'boolean' || !Number.isFinite(master.revision))
    throw new Failure(
      'OPERATOR_RESPONSE_INVALID',
      'O Cloud devolveu uma resposta incompleta de funcionários. A API precisa ser conferida; isso não significa que o PIN esteja errado.',
    )
  return { ...answer, operatorState: { ...master, operators: recordOf(master.snapshot).operators ?? [] } }
}

/** Replaces this computer's people by the Host's. A list that would lock everybody out is refused whole. */
export function applyAccountOperatorState(operatorState: OperatorState): OperatorSync {
  const revision = Math.max(0, Number(operatorState.revision) || 0)
  const rows = operatorsOf(operatorState)
  if (operatorState.ready !== true || !revision || !rows.length)
    throw new Failure(
      'HOST_INITIAL_UPLOAD_PENDING',
      'O Host ainda não terminou o primeiro envio de funcionários e PINs. Abra o Host, conecte-o ao Cloud e aguarde a confirmação.',
    )

  const operators = changePeople(() => replaceOperators(rows), nobodyInCharge())
  const operator = state.currentOperator
  if (operator && !operator.maintenance && !isActive(operator.id))
    revokeLocalAdminSession('Este acesso foi removido pelo administrador no Host.')

  setSetting('first_admin_pin_pending', '0')
  setSetting('first_admin_pin_provision_state', 'synced_account')
  setSetting('host_operators_ready', '1')
  setSetting('host_operators_revision', revision)
  setSetting('host_operators_synced_at', now())
  return { ok: true, revision, operators, operatorHash: operatorState.operatorHash }
}

const nobodyInCharge = () =>
  new Failure(
    'OPERATOR_RESPONSE_INVALID',
    'A lista de funcionários recebida do Cloud não tem um proprietário ou administrador ativo e com PIN próprio. Os acessos deste caixa continuam como estavam.',
  )

const isActive = (id: number): boolean =>
  !!statement(state.db, "SELECT 1 FROM users WHERE id = ? AND active = 1 AND COALESCE(deleted_at, '') = ''").get(id)

/** Local ids differ from the Host's, so a person is found by name and remembered by the Host's id. */
function replaceOperators(rows: readonly HostOperator[]): number {
  const everyMap = hostIdMap()
  const known = everyMap.users ?? {}
  const received: Record<string, number> = {}
  const present = new Set<number>()
  // Whoever left has given the login name back: it may be somebody else's in the same list.
  const left = (row: HostOperator) => row.active === 0 || row.active === false
  for (const row of [...rows.filter(left), ...rows.filter(row => !left(row))]) {
    if (!textOf(row.name)) continue
    const hostId = textOf(row.sourceMasterId ?? row.id)
    const id = storeOperator(row, sameOperator(row) ?? existingId(known[hostId]))
    if (hostId) received[hostId] = id
    present.add(id)
  }
  statement(state.db, 'UPDATE users SET active = 0 WHERE id NOT IN (SELECT value FROM json_each(?))').run(
    JSON.stringify([...present]),
  )
  setSetting('host_master_local_id_map', JSON.stringify({ ...everyMap, users: received }))
  return present.size
}

/** Which local record stands for the Host's, by kind and by the Host's id. */
export const hostIdMap = () =>
  storedRecord<Record<string, Record<string, number>>>(getSetting('host_master_local_id_map'))

const existingId = (id: number | undefined) =>
  statement<{ id: number }>(state.db, 'SELECT id FROM users WHERE id = ?').get(id ?? null)?.id

function sameOperator(row: HostOperator): number | undefined {
  const find = (condition: string, ...values: string[]) =>
    statement<{ id: number }>(state.db, `SELECT id FROM users WHERE ${condition} ORDER BY id LIMIT 1`).get(...values)
      ?.id
  const username = textOf(row.username)
  if (username) return find('username = ? COLLATE NOCASE', username)
  const email = textOf(row.email)
  return (
    (email && find('email = ? COLLATE NOCASE', email)) ||
    find('name = ? COLLATE NOCASE AND role = ? COLLATE NOCASE', textOf(row.name), textOf(row.role) || 'cashier')
  )
}

/** Takes over what this computer's table knows. A field that the Host left out keeps its value or its default. */
function storeOperator(row: HostOperator, id: number | undefined): number {
  const { db } = state
  const stored: Record<string, string | number | null> = {}
  for (const [column, definition] of Object.entries(users.columns)) {
    if (column === 'id') continue
    const value = row[column] ?? null
    if (value === null && definition.includes('NOT NULL')) continue
    if (typeof value === 'boolean') stored[column] = Number(value)
    else stored[column] = typeof value === 'number' || value === null ? value : String(value)
  }
  if (id) {
    updateRow(db, users, id, stored)
    return id
  }
  return insertRow(db, users, {
    username: `host-${textOf(row.sourceMasterId ?? row.id)}`,
    pin_hash: '',
    created_at: now(),
    updated_at: now(),
    ...stored,
  })
}

/** Questions are numbered as they are asked: what the cloud was asked last holds, in whatever order it answers. */
let asked = 0
let answered = 0

/** Asks the cloud who works here. Only a caller that cannot go on without the answer requires it. */
export async function syncAccountOperators({ required = false, fresh = false } = {}): Promise<OperatorSync> {
  if (!getSetting('auth_token')) return { ok: false, skipped: true, reason: 'not_authenticated' }
  const context = tenantRequestContext()
  const question = ++asked
  try {
    const { operatorState, deviceRole } = await readAccountOperatorState({ fresh: required || fresh })
    assertTenantRequestContext(context)
    if (question < answered) return { ok: true, skipped: true, reason: 'newer_answer' }
    const { isHost } = saveDeviceRoleState(recordOf(deviceRole))
    const result = isHost ? receivedByHost(operatorState) : applyAccountOperatorState(operatorState)
    answered = question
    return result
  } catch (error) {
    assertTenantRequestContext(context)
    if (required && missingRoute(error) && deviceRoleState().role === 'terminal')
      throw new Error(
        'O Cloud local ainda não possui a rota de PINs da conta. Atualize o Cloud antes de liberar este caixa.',
      )
    if (required && !missingRoute(error)) throw error
    return { ok: false, offline: true, error: messageOf(error) }
  }
}

/** The Host's own list counts, except on a Host that was set up anew: it gets its people back. */
function receivedByHost(operatorState: OperatorState): OperatorSync {
  const pinPending = getSetting('first_admin_pin_pending') === '1'
  if (operatorState.ready === true && pinPending) return applyAccountOperatorState(operatorState)
  if (operatorState.ready !== true) {
    // TODO(sync): a Host whose people the cloud does not have yet uploads them here.
    return pinPending ? { ok: true, initialPinRequired: true } : { ok: true, host: true, revision: 0 }
  }
  setSetting('host_operators_ready', '1')
  setSetting('host_operators_synced_at', now())
  return { ok: true, host: true, revision: Number(operatorState.revision) || 0 }
}

/** After a change of the people on the Host: it counts as shared only when the cloud holds the same list. */
export async function syncSavedOperators(): Promise<OperatorSync> {
  // TODO(sync): the Host's upload and its confirmation by digest.
  const error = 'Este PDV ainda não envia funcionários a outros caixas.'
  setSetting('operator_sync_pending', '1')
  setSetting('operator_sync_error', error)
  appendRuntimeLog(`Funcionário salvo localmente; envio ao Cloud pendente: ${error}`)
  return { ok: false, pending: true, error }
}

export function operatorSyncStatus() {
  return {
    role: deviceRoleState().role,
    hostName: getSetting('host_device_name'),
    ready: getSetting('host_operators_ready') === '1',
    revision: Number(getSetting('host_operators_revision')) || 0,
    confirmedAt: getSetting('operator_sync_confirmed_at'),
    pending: getSetting('operator_sync_pending') === '1',
    error: getSetting('operator_sync_error'),
  }
}

/** Whether this database can let people in without asking the cloud first. */
export function cachedTenantOperatorsReady(): boolean {
  if (!state.databaseOpen) return false
  try {
    assertOperatorPinTenant()
  } catch {
    return false
  }
  const received = getSetting('host_operators_synced_at') !== '' || getSetting('host_operators_ready') === '1'
  if (!received || !anyUsablePin()) return false
  setSetting('host_operators_ready', '1')
  setSetting('first_admin_pin_pending', '0')
  return true
}

export const anyUsablePin = (): boolean =>
  !!statement(state.db, "SELECT 1 FROM users WHERE active = 1 AND pin_hash <> '' LIMIT 1").get()
