/*
 * Looks through the ports for a scale and returns where it is and the settings to reach it with.
 * Ports are listed, filtered and ranked once; then each candidate line is probed at the ports one
 * after another until a probe succeeds. Each probe leaves a diagnostic, which numbers the
 * attempts, rules out ports that cannot be opened and explains a failure. Nothing is stored here:
 * the caller gets the settings, or an error with a message for the user.
 */
import type { ScaleSearchProgress } from '../../../common/selling/scale'
import type { SettingsOf } from '../../../common/settings/table'
import type { Serial } from '../../../desktop/types'
import type { ScaleConfig } from '../config'
import { type DetectionCandidate, detectionCandidates } from './candidates'
import { identityPort, type ListedPort, samePath } from './ports'
import { type ProbeDiagnostic, type ProbeResult, probe } from './probe'
import { detectionFailure, isBlocked } from './search-failure'

export type Found = { path: string; protocol: string; settings: SettingsOf<string> }

type Search = {
  config: ScaleConfig
  profile: string
  excluded: readonly string[]
  preferredPath: string
  signal: AbortSignal
  onProgress(progress: ScaleSearchProgress): void
}

/**
 * Counted from after the ports are listed. With many ports the time may run out before the last
 * candidates are tried.
 */
const searchMs = 32_000

/** Tries each way of speaking at every port before the next one: most scales speak the first. */
export async function searchScale(serial: Serial, search: Search): Promise<Found> {
  const { config, profile, signal } = search
  // Called after each wait, since the abort may come while the ports are listed or a probe runs. A
  // cancelled probe gives null, which would otherwise look like a silent port.
  const assertWanted = () => {
    if (signal.aborted) throw new Error('Detecção cancelada.')
  }
  const listed = await serial.list()
  assertWanted()
  const ports = likelyPorts(listed, search)
  if (!ports.length)
    throw new Error(
      'Nenhuma porta disponível. Conecte o cabo de dados; na Prix 8217 USB, instale o driver oficial Toledo. Não use a porta da impressora.',
    )

  const end = Date.now() + searchMs
  const diagnostics: ProbeDiagnostic[] = []
  // Lives for one search only, so a port that was busy gets another chance in the next.
  const blocked = new Set<string>()
  for (const candidate of detectionCandidates(config, profile))
    for (const port of ports) {
      const { path } = port
      if (blocked.has(path)) continue
      // What is left also limits the probe: with 1500 ms to go, a try gets 1500 ms instead of
      // 4000.
      const left = end - Date.now()
      if (left <= 0) throw new Error(detectionFailure(diagnostics, true))
      const { baudRate, parity } = candidate
      // Ports that are skipped leave no diagnostic, so the attempts are numbered without gaps.
      search.onProgress({ port: path, baudRate, parity, attempt: diagnostics.length + 1 })
      const result = await probe(
        serial,
        { path, profile, candidate },
        {
          signal,
          totalTimeoutMs: Math.min(4000, left),
          // Runs before the probe resolves, so the port is already blocked when the next candidate
          // comes round.
          onDiagnostic(diagnostic) {
            diagnostics.push(diagnostic)
            if (isBlocked(diagnostic)) blocked.add(path)
          },
        },
      )
      assertWanted()
      if (result) return { path, protocol: result.protocol, settings: settingsFor(port, candidate, result, profile) }
    }
  throw new Error(detectionFailure(diagnostics))
}

/** Every port but the printers', the likeliest first. */
function likelyPorts(listed: readonly ListedPort[], { config, excluded, preferredPath }: Search): ListedPort[] {
  const known = identityPort(listed, config)
  // The weights outrank each other in turn. The known port scores 100 by itself, above a USB
  // device named after a scale with 50 + 10 = 60, and a plain USB device has 10.
  const rank = ({ path, manufacturer = '', friendlyName = '', vendorId, pnpId = '' }: ListedPort) =>
    (path === known ? 100 : 0) +
    (/toledo|prix|urano|balan|scale/i.test(`${manufacturer} ${friendlyName}`) ? 50 : 0) +
    (vendorId || pnpId.includes('USB') ? 10 : 0)
  // An empty preferred path lets every port through that is not a printer's. The filter makes a
  // new array, so sorting leaves the given list alone, and ports of equal rank keep their listed
  // order.
  return listed
    .filter(
      ({ path, friendlyName = '' }) =>
        path &&
        !excluded.some(taken => samePath(taken, path)) &&
        !/printer|impressora/i.test(friendlyName) &&
        (!preferredPath || samePath(preferredPath, path)),
    )
    .sort((one, other) => rank(other) - rank(one))
}

/**
 * After a search with 'auto', these protocols fix the profile. Others, such as p05a, leave it at
 * 'auto'.
 */
const ownProfile: Record<string, string> = { urano_pop: 'urano_pop', ascii: 'ascii' }

/**
 * The identity is written even when the port has none, so that the numbers of an earlier device do
 * not stay behind.
 */
const settingsFor = (
  port: ListedPort,
  { baudRate, dataBits, stopBits, parity }: DetectionCandidate,
  { protocol, readMode, commandHex }: ProbeResult,
  profile: string,
): SettingsOf<string> => ({
  scale_enabled: '1',
  scale_mode: 'serial',
  scale_serial_profile: profile === 'auto' ? (ownProfile[protocol] ?? 'auto') : profile,
  scale_serial_port: port.path,
  scale_serial_baud: String(baudRate),
  scale_serial_data_bits: String(dataBits),
  scale_serial_stop_bits: String(stopBits),
  scale_serial_parity: parity,
  scale_serial_read_mode: readMode,
  scale_serial_command_hex: commandHex,
  scale_serial_poll_ms: '500',
  scale_serial_integer_decimals: '3',
  scale_stable_reads: '3',
  scale_stable_tolerance: '0.002',
  scale_serial_number: port.serialNumber ?? '',
  scale_serial_vendor_id: port.vendorId ?? '',
  scale_serial_product_id: port.productId ?? '',
})
