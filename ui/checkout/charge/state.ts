import { create } from 'zustand'

/** What the charges show and do beside the till's own state. */
export type ChargesState = {
  /** Nobody answers for the parked charges: their codes are not shown. */
  parkedOffline: boolean
  /** The parked charge on the screen, the one that waits for an authorization, and the one that is being cancelled. */
  shownId: string
  confirmingId: string
  cancellingId: string
}

export const useCharges = create<ChargesState>(() => ({
  parkedOffline: false,
  shownId: '',
  confirmingId: '',
  cancellingId: '',
}))

export const charges = useCharges.getState
export const setCharges = useCharges.setState

export const showParkedCharge = (id: string): void => setCharges({ shownId: id })

/** The parked charge is gone or done: nothing of it stays open. */
export function hideParkedCharge(id: string): void {
  const { shownId, confirmingId, cancellingId } = charges()
  setCharges({
    shownId: shownId === id ? '' : shownId,
    confirmingId: confirmingId === id ? '' : confirmingId,
    cancellingId: cancellingId === id ? '' : cancellingId,
  })
}
