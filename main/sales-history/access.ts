import { type Fields, idOf, textOf } from '../../common/fields'
import { normalizeSha256 } from '../../common/text'
import { hardwareIdentityHash } from '../computer/identity'
import { replacedRegisters } from '../computer/registers-in-copy'
import { deviceRoleState } from '../computer/role'
import { statement } from '../database/statements'
import { deviceFingerprint, getSetting } from '../frame/settings'
import { state } from '../frame/state'
import type { SaleRow } from '../sale/store/store-sale'

/** Which computer made a sale, as far as the sale knows. */
export type SaleOrigin = {
  deviceId: string
  fingerprint: string
  hardwareHash: string
  deviceName: string
  registerCode: string
}

/** What this computer may do with a sale, by where it was made. What else stands against a step says `soldObstacle`. */
export type SaleAccess = {
  /** It came from the cloud or from the Host's copy of the company's history. */
  remote: boolean
  isOriginDevice: boolean
  isHost: boolean
  canManage: boolean
  canChangePayment: boolean
  canPrint: boolean
  canFiscalize: boolean
  canCancel: boolean
  actionMode: 'local' | 'host_remote_command'
  saleUuid: string
  origin: SaleOrigin
}

/** A sale without marks of its own was made where its cash session was open. */
function cashSessionOf(row: Fields): Fields {
  const id = idOf(row.cash_session_id ?? row.cashSessionId)
  if (!id || !state.databaseOpen) return {}
  const session = 'SELECT device_fingerprint, device_name, register_code FROM cash_sessions WHERE id = ?'
  return statement<Fields>(state.db, session).get(id) ?? {}
}

/** Reads local rows, rows of the cloud and of the Host's history alike: each names the marks in its own way. */
function saleOriginIdentity(row: Fields, { remote = false } = {}): SaleOrigin {
  const first = (...names: string[]) => names.map(name => textOf(row[name])).find(Boolean) ?? ''
  // Under the same number, this computer has another session.
  const session = remote ? {} : cashSessionOf(row)
  return {
    deviceId: first('origin_device_id', 'device_id', 'deviceId'),
    fingerprint:
      first('origin_device_fingerprint', 'device_fingerprint', 'deviceFingerprint') ||
      textOf(session.device_fingerprint),
    hardwareHash: normalizeSha256(first('origin_hardware_hash', 'hardware_hash', 'hardwareHash')),
    deviceName:
      first('origin_device_name', 'device_name', 'deviceName', 'computer_name', 'computerName') ||
      textOf(session.device_name),
    registerCode: first('origin_register_code', 'register_code', 'registerCode') || textOf(session.register_code),
  }
}

/** The first mark that both the sale and this computer have decides. */
function madeHere({ deviceId, hardwareHash, fingerprint }: SaleOrigin): boolean {
  if (replacedRegisters().includes(fingerprint)) return true
  const pairs = [
    [deviceId, getSetting('cloud_device_id').trim()],
    [hardwareHash, normalizeSha256(hardwareIdentityHash())],
    [fingerprint, deviceFingerprint()],
  ] as const
  const decisive = pairs.find(([sale, own]) => sale && own)
  return decisive !== undefined && decisive[0] === decisive[1]
}

export const saleOriginIsCurrentDevice = (row: Fields): boolean => madeHere(saleOriginIdentity(row))

export function saleAccessDescriptor(row: Fields, { remote = false, saleUuid = '' } = {}): SaleAccess {
  const origin = saleOriginIdentity(row, { remote })
  // Sales from before the marks, and imported ones, belong to whoever stores them.
  const unmarked = !origin.deviceId && !origin.hardwareHash && !origin.fingerprint
  const isOriginDevice = madeHere(origin) || (!remote && unmarked)
  const { isHost } = deviceRoleState()
  const canManage = isOriginDevice || isHost
  return {
    remote,
    isOriginDevice,
    isHost,
    canManage,
    canChangePayment: canManage,
    canPrint: canManage,
    canFiscalize: canManage,
    canCancel: canManage,
    actionMode: remote && !isOriginDevice ? 'host_remote_command' : 'local',
    saleUuid: textOf(row.sync_uuid) || textOf(saleUuid),
    origin,
  }
}

/** Stands before every change or print of a stored sale. The action completes the sentence: "imprimir a venda". */
export function assertSaleLocalManage(saleId: unknown, action = 'alterar esta venda') {
  const sale = statement<SaleRow>(state.db, 'SELECT * FROM sales WHERE id = ?').get(idOf(saleId))
  if (!sale) throw new Error('Venda não encontrada.')
  const access = saleAccessDescriptor(sale)
  if (!access.canManage)
    throw new Error(`Esta venda pertence a outro caixa. Use o computador Host ou o caixa de origem para ${action}.`)
  return { sale, access }
}
