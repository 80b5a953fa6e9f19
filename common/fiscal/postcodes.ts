/*
 * Reduces postcodes to digits, one by one or throughout a nested payload, where the field's name
 * decides what is a postcode.
 */
import { isRecord } from '../json'

/**
 * Cuts after eight digits but never pads: the number 1001000 stays seven digits long.
 */
export const normalizeBrazilZip = (value: unknown): string =>
  String(value ?? '')
    .replace(/\D/g, '')
    .slice(0, 8)

const names = new Set([
  'zip',
  'zipCode',
  'zip_code',
  'postalCode',
  'postal_code',
  'cep',
  'companyZip',
  'company_zip',
  'recipientZipCode',
  'recipient_zip_code',
])

/** A payload whose postcodes are digits alone, wherever they stand in it. */
export function normalizeFiscalPayloadZipCodes<Payload>(payload: Payload): Payload {
  const normalize = (value: unknown): unknown => {
    if (Array.isArray(value)) return value.map(normalize)
    if (!isRecord(value)) return value
    // Builds new objects, leaving the caller's payload unchanged.
    return Object.fromEntries(
      Object.entries(value).map(([name, entry]) => [
        name,
        names.has(name) && ['string', 'number'].includes(typeof entry) ? normalizeBrazilZip(entry) : normalize(entry),
      ]),
    )
  }
  return normalize(payload) as Payload
}
