import { documentOf } from '../../../common/documents'
import { localRegisterCode } from '../../computer/register-code'
import { getSetting, type SettingKey } from '../../frame/settings'

/** The card terminal at this computer, and the bridge program that speaks to it. */
export type TefConfig = {
  enabled: boolean
  provider: string
  bridgePath: string
  storeCode: string
  terminalCode: string
  serverAddress: string
  /** "0" lets the terminal's manager look for it. */
  pinPadPort: string
  environment: 'production' | 'homologation'
  companyDocument: string
  registerCode: string
  /** An approved payment still waits for its sale. */
  twoPhaseEnabled: boolean
  acquiringProvider: string
  receivingAccountLabel: string
  pixEnabled: boolean
  debitEnabled: boolean
  creditEnabled: boolean
  timeoutSeconds: number
}

const text = (key: SettingKey, length?: number): string => getSetting(key).trim().slice(0, length)

/** A code that a terminal takes: no blanks, no accents, nothing that could mean something else. */
export const plainCode = (code: unknown, length: number): string =>
  String(code ?? '')
    .replace(/[^A-Za-z0-9._-]/g, '')
    .slice(0, length)

export const timeoutWithin = (seconds: unknown): number => Math.min(300, Math.max(30, Number(seconds) || 120))

export function tefConfig(): TefConfig {
  const provider = text('tef_provider').toLowerCase() || 'sitef'
  const registerCode = localRegisterCode()
  return {
    enabled: getSetting('tef_enabled') === '1',
    provider,
    bridgePath: text('tef_bridge_path'),
    storeCode: text('tef_store_code', 80),
    terminalCode: (getSetting('tef_terminal_code') || registerCode).trim().slice(0, 80),
    serverAddress: text('tef_server_address', 180),
    pinPadPort: text('tef_pinpad_port', 40) || '0',
    environment: getSetting('tef_environment') === 'production' ? 'production' : 'homologation',
    companyDocument: documentOf(getSetting('company_document')).slice(0, 14),
    registerCode,
    twoPhaseEnabled: getSetting('tef_two_phase_enabled', provider === 'sitef' ? '1' : '0') === '1',
    acquiringProvider: text('tef_acquiring_provider', 40).toLowerCase(),
    receivingAccountLabel: text('tef_receiving_account_label', 120),
    pixEnabled: getSetting('tef_pix_enabled') !== '0',
    debitEnabled: getSetting('tef_debit_enabled') !== '0',
    creditEnabled: getSetting('tef_credit_enabled') !== '0',
    timeoutSeconds: timeoutWithin(getSetting('tef_timeout_seconds')),
  }
}
