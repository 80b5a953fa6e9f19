import type { ParkedCharge } from '../types'

/** What a charge in the background is called, in its tab and in its notice. */
export const kindOf = ({ type, manualWithoutQr }: ParkedCharge): string =>
  manualWithoutQr ? 'PIX manual' : type === 'pix' ? 'PIX Checkout' : 'PIX por chave'
