import { FieldRefused } from '../frame/field-refusal'

/** Somebody's PIN is missing, or the one that was typed does not do. */
export class PinRefused extends FieldRefused {
  constructor(message: string, field = 'pin') {
    super(message, field, 'PIN_REFUSED')
  }
}

/** Nobody here has this PIN. Saying that it lacks a right would send people to look for one. */
export const wrongPin = (field?: string): PinRefused =>
  new PinRefused('PIN incorreto. Confira os números e digite novamente.', field)
