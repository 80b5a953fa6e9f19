/*
 * Keeps the settings under which this till charges through a TEF bridge, and reports whether they
 * suffice. A form goes through settingsOf, which brings its fields into the shape that is stored;
 * saveTefConfig then checks what a switched-on terminal needs, looks for another bridge if the
 * named one is unusable, and writes. Saving and detecting both end in tefStatusPayload, which
 * reads the configuration anew, so the caller sees what was stored and not what was sent. testTef
 * goes further and asks the bridge itself.
 */
import { textOf } from '../../../common/fields'
import { localRegisterCode } from '../../computer/register-code'
import { audit } from '../../frame/audit'
import { messageOf } from '../../frame/failure'
import { getSetting, setSettings } from '../../frame/settings'
import { state } from '../../frame/state'
import type { TefResult } from './answer'
import { tefResolvedBridge, usableBridge } from './bridge'
import { plainCode, type TefConfig, tefConfig, timeoutWithin } from './config'
import { type TefDetection, tefAutoDetect } from './detect'
import { tefBridgeInvoke } from './invoke'
import { companyAtTerminal, pendingCount } from './transactions'

export type TefStatus = {
  ok: true
  configured: boolean
  available: boolean
  configurationError: string
  pendingConfirmationCount: number
  requiresPendingReview: boolean
  mercadoPagoPixConnected: boolean
  config: TefConfig
}

/**
 * A terminal can be configured and still not available: complete settings that are switched off
 * give true and false.
 */
export function tefStatusPayload(): TefStatus {
  const config = tefConfig()
  const configurationError = whatIsMissing(config)
  const configured = !configurationError
  const pendingConfirmationCount = pendingCount()
  return {
    ok: true,
    configured,
    available: config.enabled && configured,
    configurationError,
    pendingConfirmationCount,
    requiresPendingReview: pendingConfirmationCount > 0,
    mercadoPagoPixConnected: getSetting('pix_mp_connected_cache') === '1',
    config,
  }
}

const missingServer = 'Informe o endereço do servidor SiTef/Client Modular.'
const missingStore = 'Informe o código da loja cadastrado no SiTef.'

/**
 * Gives the first gap as a message for the operator, or an empty string when nothing is missing.
 * The bridge comes first because every manager needs one; only SiTef also needs server, store and
 * terminal.
 */
function whatIsMissing(config: TefConfig): string {
  try {
    tefResolvedBridge(config)
  } catch (error) {
    return messageOf(error)
  }
  if (config.provider !== 'sitef') return ''
  if (!config.serverAddress) return missingServer
  if (!config.storeCode) return missingStore
  return config.terminalCode ? '' : 'Informe o terminal exclusivo deste caixa.'
}

export async function detectTef({
  persist,
}: {
  persist?: boolean
} = {}): Promise<TefStatus & { detection: TefDetection }> {
  // Detection is stored unless the caller passes false. The status is built after it, so that both
  // describe the same moment.
  const detection = await tefAutoDetect({ persist: persist !== false })
  return { ...tefStatusPayload(), detection }
}

/** Names a bridge for the form. It holds once the form is saved. */
export async function chooseBridge(): Promise<{ canceled: true } | { canceled: false; path: string }> {
  const [file] = await state.desktop.chooseFiles({
    title: 'Escolher bridge TEF homologado',
    filters: [{ name: 'Bridge TEF', extensions: ['exe', 'ps1'] }],
  })
  // Resolving throws for a file that cannot serve as a bridge, so such a choice does not reach the
  // form.
  return file ? { canceled: false, path: tefResolvedBridge({ bridgePath: file }).path } : { canceled: true }
}

export type TefForm = { [Field in keyof Omit<TefConfig, 'companyDocument' | 'registerCode'>]?: unknown }

const managers = ['paygo', 'sitef', 'linx', 'other']
const acquirers = ['mercado_pago', 'rede', 'cielo', 'stone', 'pagbank', 'getnet', 'safrapay', 'sicredi', 'other']
const oneOf = (allowed: readonly string[], value: unknown, otherwise: string): string => {
  const word = textOf(value).toLowerCase()
  return allowed.includes(word) ? word : otherwise
}
const isOn = (value: unknown) => (value === true || value === 1 || value === '1' ? '1' : '0')
/**
 * The opposite default of isOn: a field that the form leaves out counts as on here and as off
 * there. An empty form thus gives a disabled terminal with PIX, debit and credit allowed.
 */
const isNotOff = (value: unknown) => (value === false || value === 0 || value === '0' ? '0' : '1')

/**
 * Each setting gets a value, so a save replaces them all: a field left out falls back to its
 * default, not to what was stored before.
 */
const settingsOf = (form: TefForm) => ({
  tef_enabled: isOn(form.enabled),
  tef_provider: oneOf(managers, form.provider, 'sitef'),
  tef_bridge_path: textOf(form.bridgePath),
  tef_store_code: textOf(form.storeCode).slice(0, 80),
  tef_terminal_code: plainCode(form.terminalCode || localRegisterCode(), 80),
  tef_server_address: textOf(form.serverAddress)
    .replace(/[\r\n\t]/g, '')
    .slice(0, 180),
  tef_pinpad_port: plainCode(form.pinPadPort, 40) || '0',
  tef_environment: form.environment === 'production' ? 'production' : 'homologation',
  tef_two_phase_enabled: isNotOff(form.twoPhaseEnabled),
  tef_acquiring_provider: oneOf(acquirers, form.acquiringProvider, ''),
  tef_receiving_account_label: textOf(form.receivingAccountLabel)
    .replace(/[\r\n\t]+/g, ' ')
    .slice(0, 120),
  tef_pix_enabled: isNotOff(form.pixEnabled),
  tef_debit_enabled: isNotOff(form.debitEnabled),
  tef_credit_enabled: isNotOff(form.creditEnabled),
  tef_timeout_seconds: String(timeoutWithin(form.timeoutSeconds)),
})

/** A terminal that is switched on must be able to charge; one that is off is kept as far as it is filled in. */
export async function saveTefConfig(form: TefForm = {}): Promise<TefStatus> {
  const values = settingsOf(form)
  // Taken before the search for a bridge is awaited, so the audit names whoever was logged in when
  // saving began.
  const operatorId = state.currentOperator?.id ?? null
  if (values.tef_enabled === '1') {
    const forSitef = values.tef_provider === 'sitef'
    if (forSitef && !values.tef_server_address) throw new Error(missingServer)
    if (forSitef && !values.tef_store_code) throw new Error(missingStore)
    if (!values.tef_terminal_code) throw new Error('Informe um terminal exclusivo para este caixa.')
    const given = { bridgePath: values.tef_bridge_path }
    if (!usableBridge(given)) {
      // The search takes time, and the company may be switched meanwhile. Without this check its
      // result would be written into the other company's settings.
      const assertCompany = companyAtTerminal()
      const { selectedBridge, provider } = await tefAutoDetect()
      assertCompany()
      // Called only for its error: nothing was found, so the operator learns what is wrong with
      // the path that was given.
      if (!selectedBridge) tefResolvedBridge(given)
      values.tef_bridge_path = selectedBridge
      values.tef_provider = provider
    }
  }
  state.db
    .transaction(() => {
      // In one transaction, so that no changed settings stand without their audit entry.
      setSettings(values)
      audit(operatorId, 'tef.config_saved', {
        enabled: values.tef_enabled === '1',
        provider: values.tef_provider,
        environment: values.tef_environment,
        terminalCode: values.tef_terminal_code,
        acquiringProvider: values.tef_acquiring_provider,
        pix: values.tef_pix_enabled === '1',
        debit: values.tef_debit_enabled === '1',
        credit: values.tef_credit_enabled === '1',
        twoPhase: values.tef_two_phase_enabled === '1',
      })
    })
    .immediate()
  return tefStatusPayload()
}

/** Whether bridge and terminal answer. Nothing is charged. */
export async function testTef(): Promise<TefResult & { ok: true }> {
  const { currentOperator: operator } = state
  if (!usableBridge(tefConfig())) await tefAutoDetect({ persist: true })
  const { result } = await tefBridgeInvoke('test', {
    operator: { id: operator?.id ?? null, name: operator?.name || operator?.username || '' },
  })
  if (result.status !== 'approved') throw new Error(result.message || 'O bridge TEF não confirmou a conexão.')
  return { ...result, ok: true }
}
