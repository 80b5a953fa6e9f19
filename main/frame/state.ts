import type { OperatorView } from '../../common/people/operator'
import type { Desktop, Machine, Window } from '../../desktop/types'
import type { Db } from '../database/connection'

/**
 * What the running program is doing right now. The open company, the operator and the window change under a running
 * request: read them here when they are used, never keep them over an `await`.
 */
class State {
  desktop!: Desktop
  machine!: Machine
  /** The one window; target of every push. */
  mainWindow: Window | null = null
  /** The person logged in by PIN; null at the PIN screen. */
  currentOperator: OperatorView | null = null
  /** The cash session that an owner or administrator serves in place of its operator. */
  activeCashSessionOverrideId: number | null = null
  databasePath = ''
  /** Grows at every change of company, so that late answers for the former one can be told. */
  tenantRuntimeEpoch = 0
  kioskLocked = false
  allowWindowClose = false
  systemSessionEnding = false

  #db: Db | null = null

  /** The open company's database. Between two companies there is none, and whatever asks for it must not go on. */
  get db(): Db {
    if (!this.#db) throw new Error('Nenhuma empresa está aberta neste momento. Aguarde um instante e tente de novo.')
    return this.#db
  }

  get databaseOpen(): boolean {
    return this.#db?.open === true
  }

  useDatabase(db: Db | null, path = ''): void {
    this.#db = db
    this.databasePath = db ? path : ''
  }
}

export const state = new State()
