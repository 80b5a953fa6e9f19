/*
 * Finds, changes and removes parked charges by id; both writers start from the list that setPos
 * hands them, and an unknown id changes no charge.
 */
import { pos, setPos } from '../../../pos/state'
import type { ParkedCharge } from '../../../pos/types'

export const parkedById = (id: string): ParkedCharge | undefined => pos().parkedCharges.find(charge => charge.id === id)

export function updateParked(id: string, change: Partial<ParkedCharge>): void {
  setPos(({ parkedCharges }) => ({
    parkedCharges: parkedCharges.map(charge => (charge.id === id ? { ...charge, ...change } : charge)),
  }))
}

export function removeParked(id: string): void {
  setPos(({ parkedCharges }) => ({ parkedCharges: parkedCharges.filter(charge => charge.id !== id) }))
}
