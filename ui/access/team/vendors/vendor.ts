import { textOf } from '../../../../common/fields'
import type { ResultOf } from '../../../../main/program/channels'

export type Vendor = ResultOf<'vendors:performance'>[number]

export const vendorNumber = ({ seller_code, id }: Vendor): string => textOf(seller_code) || String(id)
export const vendorPhone = ({ whatsapp, phone }: Vendor): string => textOf(whatsapp) || textOf(phone)

/** "12,5" as a percentage, or null for what is none. An emptied field is not zero per cent. */
export function commissionOf(text: string): number | null {
  const number = Number(text.trim().replace(',', '.'))
  return text.trim() && Number.isFinite(number) && number >= 0 && number <= 100 ? number : null
}
