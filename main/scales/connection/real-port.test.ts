/*
 * Runs the probe and the scale service against a real terminal device instead of a port in memory.
 * A small Python process plays the scale, the probe has to recognize it, and the service then
 * connects to the same path, starts again and lets go. The steps share one port, so each depends
 * on the one before having closed it.
 */
import { type ChildProcess, spawn, spawnSync } from 'node:child_process'
import { once } from 'node:events'
import { afterEach, expect, test } from 'vitest'
import type { ScaleReading } from '../../../common/selling/scale'
import { RealMachine } from '../../../desktop/system/machine'
import { detectionCandidates } from './candidates'
import { probe } from './probe'
import { ScaleService } from './service'

/** A pair of terminals: at the far end stands a scale that answers 1.250 kg whenever it is asked. */
const scale = `
import os, pty, sys, tty
far, near = pty.openpty()
tty.setraw(near)
print(os.ttyname(near), flush=True)
while True:
    try:
        if b'\\x05' in os.read(far, 64): os.write(far, b'\\x0201250\\x03')
    except OSError: pass
`
let device: ChildProcess | undefined
afterEach(() => void device?.kill())

/**
 * Without python3 the status is null, which is not 0 either, so the test is skipped there too.
 */
const cannotPlay = process.platform !== 'linux' || spawnSync('python3', ['-c', 'import pty']).status !== 0

test.skipIf(cannotPlay)('a scale on a real port is recognized, connected and let go', async () => {
  device = spawn('python3', ['-c', scale])
  // The first thing the process prints is the path of its near terminal. It is flushed at once, as
  // the test would otherwise wait for a full buffer.
  const path = String((await once(device.stdout!, 'data'))[0]).trim()
  const serial = new RealMachine().serial()!
  const line = { baudRate: 9600, dataBits: 8, stopBits: 1, parity: 'none' } as const
  // With an empty path the stored line is not proposed separately, so the first candidate comes
  // from the list of speeds: 9600, 8 data bits, no parity, 1 stop bit, command 05.
  const [candidate] = detectionCandidates({ ...line, path: '' }, 'auto')
  const found = await probe(serial, { path, profile: 'auto', candidate: candidate! })
  expect(found).toMatchObject({ protocol: 'p05a', readMode: 'polling', commandHex: '05' })

  const readings: ScaleReading[] = []
  const service = new ScaleService({
    getSerial: () => serial,
    getConfig: () => ({
      ...{ ...line, path, enabled: true, mode: 'serial', profile: 'auto', readMode: 'polling', commandHex: '05' },
      ...{ pollMs: 150, integerDecimals: 3, stableReads: 3, tolerance: 0.002, autoAdd: true },
      ...{ serialNumber: '', vendorId: '', productId: '' },
    }),
    saveConfig() {},
    onStatus() {},
    onWeight: reading => readings.push(reading),
  })
  // Started again at once: the port must have been given back by then.
  await service.start({ throwOnError: true })
  expect(await service.start({ throwOnError: true })).toMatchObject({ connected: true, port: path })
  // The five digits 01250 carry no point; with three decimals they make 1.25. Polled, because
  // several equal readings are needed before the weight counts as stable.
  await expect.poll(() => readings.at(-1)).toMatchObject({ weight: 1.25, stable: true })
  await service.release()
  expect(service.holds(path)).toBe(false)
})
