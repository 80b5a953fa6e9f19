import { createCipheriv, createDecipheriv, createHmac, randomBytes } from 'node:crypto'
import { deflateRawSync, inflateRawSync } from 'node:zlib'
import type { Fields } from '../../../common/fields'
import { deviceFingerprint, getSetting } from '../../frame/settings'
import type { Deal } from '../checkout/checkout'
import { companySecret } from '../pricing/company-secret'

/** What was agreed, as it outlives the catalog that it was priced from. */
export type Agreed = Omit<Deal, 'lines'> & {
  lines: Fields[]
  /** Quantities by product, as the page named them. */
  goods: [productId: number, quantity: number][]
}

/* The page keeps the seal, for days if need be. It can neither read nor change it: whoever could would sell at any price. */

const key = () => createHmac('sha256', companySecret()).update('sale agreement').digest()

/** An agreement is worth one sale of one company. */
const belongsTo = (requestId: string) =>
  Buffer.from(JSON.stringify([getSetting('tenant_id'), deviceFingerprint(), requestId]))

export function sealed(agreed: Agreed, requestId: string): string {
  const start = randomBytes(12)
  const cipher = createCipheriv('aes-256-gcm', key(), start).setAAD(belongsTo(requestId))
  const body = Buffer.concat([cipher.update(deflateRawSync(JSON.stringify(agreed))), cipher.final()])
  return Buffer.concat([start, cipher.getAuthTag(), body]).toString('base64url')
}

export function unsealed(seal: string, requestId: string): Agreed {
  const bytes = Buffer.from(seal, 'base64url')
  try {
    const decipher = createDecipheriv('aes-256-gcm', key(), bytes.subarray(0, 12), { authTagLength: 16 })
    decipher.setAAD(belongsTo(requestId)).setAuthTag(bytes.subarray(12, 28))
    const body = Buffer.concat([decipher.update(bytes.subarray(28)), decipher.final()])
    return JSON.parse(inflateRawSync(body).toString())
  } catch {
    // Another sale's, another company's, or changed on the way.
    throw new Error(
      'O valor combinado para esta venda não pôde ser confirmado. Não repita a cobrança; confira a venda e conclua-a de novo.',
    )
  }
}
