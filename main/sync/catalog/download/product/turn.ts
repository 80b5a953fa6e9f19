import type { StockOverlay } from '../../../../../common/catalog/stock-overlay'
import type { DeviceRoleState } from '../../../../../common/people/device-role'
import { deviceRoleState } from '../../../../computer/role'
import { statement } from '../../../../database/statements'
import { now } from '../../../../frame/clock'
import { state } from '../../../../frame/state'
import { pendingLocalCatalogStockOverlay } from '../overlay'
import type { KnownNames } from './names'

/**
 * What the products of one turn share. Between two turns somebody may have sold, counted or edited, and the cloud may have
 * confirmed what waited: then all of it is read anew. Nobody else writes within a turn.
 */
export class Turn {
  role!: DeviceRoleState
  stamp!: string
  names!: KnownNames
  #overlay: Map<string, StockOverlay> | null = null
  #writes = -1

  begin(): void {
    this.stamp = now()
    if (this.#writes === writesSoFar()) return
    this.role = deviceRoleState()
    this.forget()
  }

  /** Its own writes are no news to it. */
  end(): void {
    this.#writes = writesSoFar()
  }

  /** After a write that was taken back, or one that decides how stock travels. */
  forget(): void {
    this.names = {}
    this.#overlay = null
  }

  /** What this computer's sales and movements, unknown to the cloud, do to a product's stock at this moment. */
  overlay(key: string): StockOverlay | undefined {
    this.#overlay ??= pendingLocalCatalogStockOverlay()
    return this.#overlay.get(key)
  }

  get terminal(): boolean {
    return this.role.role === 'terminal'
  }
}

/** Every row that this connection has written since it was opened; nobody else writes to the company's file. */
const writesSoFar = (): number =>
  statement<{ writes: number }>(state.db, 'SELECT total_changes() AS writes').get()!.writes
