/*
 * Asks the computer for pin pads first, then looks for a bridge program, and sums both up in one
 * answer with a hint for the operator. The wait for the devices is the one pause, and the
 * configuration is read after it. With `persist`, a bridge that turned up goes into the settings,
 * where tefPayment reads it back.
 */
import { setSettings } from '../../frame/settings'
import { type TefBridgeCandidate, tefBridgeCandidates, tefProviderFromText } from './bridge'
import { tefConfig } from './config'
import { type TefDevice, tefDetectedDevices } from './devices'
import { companyAtTerminal } from './transactions'

export type TefDetection = {
  ok: true
  detected: boolean
  compatibleBridgeFound: boolean
  devices: TefDevice[]
  bridges: TefBridgeCandidate[]
  selectedBridge: string
  provider: string
  guidance: string
}

/** Looks for pin pads and for a bridge; `persist` puts the bridge that it found into use. */
export async function tefAutoDetect({ persist = false } = {}): Promise<TefDetection> {
  const assertCompany = companyAtTerminal()
  const devices = await tefDetectedDevices()
  assertCompany()
  // Somebody may have saved another bridge while the devices were asked.
  const config = tefConfig()
  const bridges = tefBridgeCandidates(config)
  const [bridge] = bridges
  // The bridge's own provider comes first, then what the device names suggest, then the configured
  // one.
  const provider =
    bridge?.provider ||
    tefProviderFromText(devices.map(({ name, manufacturer }) => `${name} ${manufacturer}`).join(' ')) ||
    config.provider ||
    'paygo'
  // Without a bridge nothing is saved, even with `persist`: a fruitless search leaves the
  // configured path and provider alone.
  if (persist && bridge) setSettings({ tef_bridge_path: bridge.path, tef_provider: provider })
  return {
    ok: true,
    detected: devices.length > 0,
    compatibleBridgeFound: bridges.length > 0,
    devices,
    bridges,
    selectedBridge: bridge?.path ?? '',
    provider,
    guidance: guidanceFor(!!bridge, devices.length > 0),
  }
}

function guidanceFor(bridge: boolean, device: boolean): string {
  if (bridge) return 'Pin Pad e bridge localizados. Faça o teste antes da primeira cobrança.'
  if (device)
    return 'O Pin Pad foi reconhecido pelo Windows. Instale ou selecione o bridge homologado do TEF para cobrar.'
  return 'Nenhum Pin Pad apareceu no Windows. Confira cabo, energia e driver do fabricante.'
}
