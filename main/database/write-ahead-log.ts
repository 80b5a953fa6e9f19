import { createRequire } from 'node:module'
import { Worker } from 'node:worker_threads'
import { appendRuntimeLog } from '../frame/runtime-log'
import type { Db } from './connection'
import { statement } from './statements'

// It opens the file for each time anew: a company that is closed meanwhile must have its file for itself. The schema names
// the program's own functions, which moving pages never calls.
const MOVER = `
const { parentPort, workerData } = require('node:worker_threads')
const Database = require(workerData.library)
parentPort.on('message', () => {
  const db = new Database(workerData.file, { fileMustExist: true })
  try {
    for (const name of workerData.functions) db.function(name, { varargs: true, deterministic: true }, () => null)
    db.pragma('wal_checkpoint(PASSIVE)')
  } finally {
    db.close()
  }
  parentPort.postMessage('moved')
})
`

/**
 * The database writes into a log first and moves its pages into the shop's file whenever there are a thousand. It waits
 * for the disk then, and so does every till. Whoever writes that much many times a second, such as an import, lets another
 * thread move them.
 */
export class WriteAheadLog {
  readonly #usual: number
  readonly #thread: Worker
  #running = true
  #moved = () => {}

  constructor(private readonly db: Db) {
    const functions = statement<{ name: string }>(
      db,
      "SELECT DISTINCT name FROM pragma_function_list WHERE name LIKE 'pdv\\_%' ESCAPE '\\'",
    ).all()
    this.#thread = new Worker(MOVER, {
      eval: true,
      workerData: {
        library: createRequire(import.meta.url).resolve('better-sqlite3'),
        file: db.name,
        functions: functions.map(({ name }) => name),
      },
    })
    this.#thread
      .on('message', () => this.#moved())
      .on('error', error => appendRuntimeLog(`Gravação longa sem apoio: ${error.message}`))
      .on('exit', () => this.#leaveToDatabase())
    // Beside another one it is switched off already, and who ends last must not leave it so.
    this.#usual = Number(db.pragma('wal_autocheckpoint', { simple: true })) || 1000
    db.pragma('wal_autocheckpoint = 0')
  }

  /** Moves what was written until now. The shop goes on meanwhile. */
  async move(): Promise<void> {
    if (!this.#running) return
    await new Promise<void>(resolve => {
      this.#moved = resolve
      this.#thread.postMessage('move')
    })
  }

  async end(): Promise<void> {
    this.#leaveToDatabase()
    await this.#thread.terminate()
  }

  #leaveToDatabase(): void {
    if (!this.#running) return
    this.#running = false
    if (this.db.open) this.db.pragma(`wal_autocheckpoint = ${this.#usual}`)
    this.#moved()
  }
}
