/*
 * Keeps one PowerShell process alive and feeds it print jobs as lines of JSON, one at a time.
 * `run` waits its turn, opens a helper if there is none, writes the request and waits for the line
 * with the same id. `helper` and `job` are shared by these steps and the process events; whatever
 * ends a helper goes through `end`, which settles what was waiting. The errors keep apart a helper
 * that never received the job and a job that may be on paper.
 */
import { mkdir, readFile, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { storedRecord } from '../../../common/json'
import { oneAfterAnother } from '../../../common/one-after-another'
import { powershell, windowsFolder } from '../../../desktop/system/windows-programs'
import type { Child, Machine } from '../../../desktop/types'
import { Failure } from '../../frame/failure'
import script from './print-worker.ps1?raw'

/** The helper could not start: nothing was sent, another way may be tried. */
const unavailable = (message: string) => new Failure('PRINT_WORKER_UNAVAILABLE', message)
/** Paper may be out already: nobody sends this job again but a person who has looked. */
const uncertain = (message: string) => new Failure('PRINT_DELIVERY_UNCERTAIN', message)

const beforeSending = 'O auxiliar encerrou antes do envio.'
const longestLine = 1024 * 1024

/** Without an input format PowerShell itself reads nothing of what is meant for the script. */
const flags = '-NoLogo -NoProfile -NonInteractive -InputFormat None -ExecutionPolicy Bypass -File'.split(' ')

type Times = { jobMs?: number; idleMs?: number; startMs?: number }
type Job = { id: number; resolve(result: unknown): void; reject(reason: Error): void }
/**
 * `opened` and `refused` settle the promise in `open`; once `ready` is true, a failure goes to the
 * running job instead.
 */
type Helper = { child: Child; ready: boolean; opened(): void; refused(reason: Error): void }

export type PrintWorker = {
  /** Starts the helper ahead of the first job. */
  warm(): Promise<void>
  run(scriptPath: string, parameters: object): Promise<unknown>
  close(): void
}

/** Windows' own PowerShell reads a script as UTF-8 only with this mark. An unchanged file is left alone. */
export async function writeScript(file: string, text: string): Promise<void> {
  const whole = `\uFEFF${text}`
  // Node keeps the mark when it reads UTF-8, so the comparison includes it. A file that cannot be
  // read counts as different and is written.
  if ((await readFile(file, 'utf8').catch(() => '')) !== whole) await writeFile(file, whole)
}

/** One PowerShell that stays and prints receipts one after the other: starting it takes longer than printing. */
export function createWindowsPrintWorker(
  folder: string,
  start: Machine['start'],
  { jobMs = 90_000, idleMs = 900_000, startMs = 10_000 }: Times = {},
): PrintWorker {
  let helper: Helper | null = null
  let job: Job | null = null
  let resting: NodeJS.Timeout | undefined
  let closed = false
  let lastId = 0
  const inTurn = oneAfterAnother()

  /** Ends a helper, which is told apart from the one that has followed it. */
  const end = (ended: Helper, afterwards = '', beforeReady = '') => {
    if (helper !== ended) return
    // Forgotten before it is stopped: the exit that follows is then ignored and cannot reject a
    // later job with this one's message.
    helper = null
    clearTimeout(resting)
    ended.child.stop()
    if (ended.ready) job?.reject(uncertain(afterwards))
    else ended.refused(unavailable(beforeReady))
  }

  const hear = (from: Helper, line: string) => {
    if (helper !== from) return
    const answer = storedRecord(line)
    if (answer.ready === true) {
      from.ready = true
      from.opened()
    } else if (job && answer.id === job.id) {
      const message = String(answer.error || 'Falha no driver.')
      // Only an explicit true marks the paper as doubtful; another refusal becomes a plain error
      // without the uncertain code.
      if (answer.ok === true) job.resolve(answer.result)
      else job.reject(answer.mayHavePrinted === true ? uncertain(message) : new Error(message))
    }
  }

  const open = async () => {
    if (helper) return
    const file = join(folder, 'windows-print-worker-r440.ps1')
    await mkdir(folder, { recursive: true })
    await writeScript(file, script)
    // `close` finds no helper to end while the file is being written, so without this check a
    // process would start after closing. From here to `helper = started` nothing waits.
    if (closed) throw unavailable(beforeSending)
    await new Promise<void>((opened, refused) => {
      const child = start(powershell(), [...flags, file], { folder: windowsFolder(), limitBytes: longestLine })
      const started: Helper = { child, ready: false, opened, refused }
      helper = started
      const silent = 'O auxiliar de impressão do Windows não iniciou. Nenhum cupom foi enviado por ele.'
      const timer = setTimeout(() => !started.ready && end(started, '', silent), startMs)
      timer.unref()
      child.on('output', line => {
        hear(started, line)
        if (started.ready) clearTimeout(timer)
      })
      child.on('failed', () =>
        end(
          started,
          'Falha na comunicação com o driver. Confira a fila antes de reimprimir.',
          'O auxiliar do Windows não pôde iniciar. Nenhum cupom foi enviado por ele.',
        ),
      )
      child.on('exit', () =>
        end(
          started,
          'O processo de impressão encerrou sem confirmar. Confira a fila antes de reimprimir.',
          'O auxiliar do Windows encerrou antes de receber o cupom. A impressão seguirá pelo driver gráfico.',
        ),
      )
      child.on('broken', side =>
        end(
          started,
          side === 'output'
            ? 'Resposta inválida do driver. Confira a fila antes de reimprimir.'
            : 'Falha na comunicação com a impressão do Windows. Confira a fila antes de reimprimir.',
          silent,
        ),
      )
    })
  }

  const rest = () => {
    clearTimeout(resting)
    resting = setTimeout(() => helper && end(helper), idleMs)
    resting.unref()
  }

  const print = async (scriptPath: string, parameters: object): Promise<unknown> => {
    if (closed) throw uncertain('O processo de impressão foi encerrado.')
    // A helper must not be stopped for idleness while a job runs; `rest` sets the timer anew
    // afterwards.
    clearTimeout(resting)
    await open()
    // The helper may have ended between getting ready and this line. Nothing has been written yet,
    // so the job counts as not sent.
    const ready = helper
    if (!ready) throw unavailable(beforeSending)
    const late =
      'O driver demorou para confirmar. Confira a fila do Windows; o cupom não será reenviado automaticamente.'
    // Counts from here, so the time to start a helper is not taken from the job's. Ending the
    // helper is what rejects the job; the next one gets a new process, and a late answer to this
    // one is ignored.
    const timer = setTimeout(() => end(ready, late), jobMs)
    try {
      return await new Promise((resolve, reject) => {
        // Set before writing, since `hear` matches answers against it. The count runs on across
        // helpers: 1, 2, 3, with no id given twice.
        job = { id: ++lastId, resolve, reject }
        ready.child.write(JSON.stringify({ id: job.id, scriptPath, arguments: parameters }))
      })
    } finally {
      clearTimeout(timer)
      job = null
      rest()
    }
  }

  return {
    // Takes a turn like a job, so that two openings do not overlap. A helper that then gets no job
    // is stopped after the idle time as well.
    warm: () =>
      inTurn(async () => {
        if (closed) return
        await open()
        rest()
      }),
    run: (scriptPath, parameters) => inTurn(() => print(scriptPath, parameters)),
    close() {
      closed = true
      if (helper) end(helper, 'Impressão interrompida. Confira a fila do Windows.', beforeSending)
    },
  }
}
