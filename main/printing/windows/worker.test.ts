/*
 * Runs the print worker against a real child process, with Node and a small script taking the
 * place of PowerShell. `open` makes a worker and gives back a function that sends one act by name;
 * the script answers, stays silent or dies accordingly. A successful answer carries the process
 * id, which shows whether a helper was kept or replaced. The cleanup closes the worker through the
 * shared variable, so a test opens one at a time.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterEach, expect, test } from 'vitest'
import { RealMachine } from '../../../desktop/system/machine'
import { failureCode, messageOf } from '../../frame/failure'
import { createWindowsPrintWorker, type PrintWorker } from './worker'

/** Speaks as the print script's host does, and fails as a driver would. */
const helper = `
const say = (id, answer) => console.log(JSON.stringify({ id, ...answer }))
const acts = {
  prints: id => { console.log('WARNING: noise'); say(id + 7, { ok: true, result: 'another' }); say(id, { ok: true, result: process.pid }) },
  slowly: id => setTimeout(() => acts.prints(id), 60),
  refuses: id => say(id, { ok: false, error: 'Sem papel.', mayHavePrinted: false }),
  breaksOff: id => say(id, { ok: false, error: 'Sem papel.', mayHavePrinted: true }),
  isSilent: () => {},
  neverEndsItsLine: () => process.stdout.write('x'.repeat(2 ** 21)),
  dies: () => process.exit(1),
}
require('readline').createInterface({ input: process.stdin }).on('line', line => {
  const request = JSON.parse(line)
  acts[request.arguments.act](request.id)
})
console.log('{"ready":true}')`

const folder = mkdtempSync(join(tmpdir(), 'print-worker-'))
const { start } = new RealMachine()
let worker: PrintWorker
// Closing comes first, so that no helper outlives its test. The folder is made once but removed
// after each test; the worker makes it again before it writes its script.
afterEach(() => {
  worker.close()
  rmSync(folder, { recursive: true, force: true })
})

const open = (times = {}, program = process.execPath, script = helper) => {
  worker = createWindowsPrintWorker(
    folder,
    (_program, _args, options) => start(program, ['-e', script], { limitBytes: options?.limitBytes }),
    times,
  )
  return (act: string) => worker.run('print.ps1', { act })
}

test('receipts go out one after the other through one helper, which rests and comes back', async () => {
  const print = open({ idleMs: 150 })
  await worker.warm()
  const order: string[] = []
  const noted = (act: string) =>
    print(act).then(
      pid => order.push(act) && pid,
      error => order.push(error.message),
    )
  // The refused job sits in the middle to show that a failure neither stops the queue nor replaces
  // the helper: the first and third answers bear the same process id.
  const [first, , third] = await Promise.all([noted('slowly'), noted('refuses'), noted('prints')])
  expect(order).toEqual(['slowly', 'Sem papel.', 'prints'])
  expect(third).toBe(first)
  // 300 ms is twice the idle time of 150 ms, so the helper has been stopped and the next job
  // starts another process.
  await new Promise(resolve => setTimeout(resolve, 300))
  expect(await print('prints')).not.toBe(first)
})

// The endless line has 2 ** 21 = 2,097,152 characters, twice the worker's limit of 1,048,576.
test.each([
  ['refuses', '', 'Sem papel.'],
  ['breaksOff', 'PRINT_DELIVERY_UNCERTAIN', 'Sem papel.'],
  ['isSilent', 'PRINT_DELIVERY_UNCERTAIN', 'O driver demorou para confirmar.'],
  ['neverEndsItsLine', 'PRINT_DELIVERY_UNCERTAIN', 'Resposta inválida do driver.'],
  ['dies', 'PRINT_DELIVERY_UNCERTAIN', 'O processo de impressão encerrou sem confirmar.'],
])('a helper that %s: paper that may be out is told apart, and the next receipt prints', async (act, code, message) => {
  const print = open({ jobMs: 1000 })
  const failure = await print(act).catch(error => error)
  expect([failureCode(failure), messageOf(failure)]).toEqual([code, expect.stringContaining(message)])
  expect(await print('prints')).toEqual(expect.any(Number))
})

test.each([
  ['is missing', join(folder, 'none'), helper, 10_000, 'não pôde iniciar'],
  ['never gets ready', process.execPath, 'setInterval(() => {}, 1000)', 500, 'não iniciou'],
  ['ends at once', process.execPath, '', 10_000, 'encerrou antes de receber o cupom'],
])('a helper that %s has printed nothing', async (_, program, script, startMs, message) => {
  await expect(open({ startMs }, program, script)('prints')).rejects.toMatchObject({
    code: 'PRINT_WORKER_UNAVAILABLE',
    message: expect.stringContaining(message),
  })
})

test('the end of the program ends a running job and starts no other', async () => {
  const print = open()
  await worker.warm()
  // Rejections become text at once, so that none is left unhandled during the wait. The second job
  // is still queued when the worker closes and is turned away when its turn comes.
  const jobs = [print('isSilent'), print('prints')].map(job => job.catch(error => `${error.code}: ${error.message}`))
  await new Promise(resolve => setTimeout(resolve, 20))
  worker.close()
  expect(await Promise.all(jobs)).toEqual([
    'PRINT_DELIVERY_UNCERTAIN: Impressão interrompida. Confira a fila do Windows.',
    'PRINT_DELIVERY_UNCERTAIN: O processo de impressão foi encerrado.',
  ])
})
