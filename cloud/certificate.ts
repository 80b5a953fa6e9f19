/*
 * Builds an X.509 certificate by hand as nested DER values, since node:crypto makes keys and
 * signatures but no certificates. The small helpers below each wrap bytes in a tag and a length;
 * makeCertificate nests them into the content, signs exactly those bytes and wraps both as PEM.
 */
import { generateKeyPairSync, randomBytes, sign } from 'node:crypto'

/** A self-signed certificate for this computer's own addresses, made anew at every start: no key is ever stored. */
export function makeCertificate(): { certificate: string; key: string } {
  const { publicKey, privateKey } = generateKeyPairSync('ec', { namedCurve: 'prime256v1' })
  const signatureKind = sequence(oid(0x2a, 0x86, 0x48, 0xce, 0x3d, 0x04, 0x03, 0x02)) // ecdsa-with-SHA256
  const name = sequence(tagged(0x31, sequence(oid(0x55, 0x04, 0x03), tagged(0x0c, Buffer.from('Local cloud')))))
  const day = 24 * 60 * 60 * 1000

  // Field order is fixed by X.509. The serial number starts with a 1 byte because a DER integer
  // whose first bit is set would read as negative. Issuer and subject are the same name, as
  // self-signing needs.
  const content = sequence(
    tagged(0xa0, integer(Buffer.of(2))), // version 3
    integer(Buffer.concat([Buffer.of(1), randomBytes(15)])),
    signatureKind,
    name,
    sequence(time(Date.now() - day), time(Date.now() + 365 * day)),
    name,
    publicKey.export({ type: 'spki', format: 'der' }),
    tagged(
      0xa3,
      sequence(
        extension(oid(0x55, 0x1d, 0x13), sequence(tagged(0x01, Buffer.of(0xff)))), // may vouch for itself
        extension(
          oid(0x55, 0x1d, 0x11), // the addresses it is good for
          sequence(
            tagged(0x82, Buffer.from('localhost')),
            tagged(0x87, Buffer.of(127, 0, 0, 1)),
            tagged(0x87, Buffer.concat([Buffer.alloc(15), Buffer.of(1)])),
          ),
        ),
      ),
    ),
  )
  const signature = sign('sha256', content, privateKey)
  // The signature kind must equal the one inside the content. The 0 byte says that the bit string
  // has no unused bits.
  const whole = sequence(content, signatureKind, tagged(0x03, Buffer.concat([Buffer.of(0), signature])))

  const lines = whole.toString('base64').replace(/.{64}/g, '$&\n').trimEnd()
  return {
    certificate: `-----BEGIN CERTIFICATE-----\n${lines}\n-----END CERTIFICATE-----\n`,
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
  }
}

/**
 * Lengths below 128 take one byte, below 256 two, and others three: 300 bytes give 0x82, 0x01,
 * 0x2c. Values must stay below 65,536 bytes.
 */
function tagged(tag: number, ...parts: Buffer[]): Buffer {
  const value = Buffer.concat(parts)
  if (value.length < 0x80) return Buffer.concat([Buffer.of(tag, value.length), value])
  const length = value.length < 0x100 ? [0x81, value.length] : [0x82, value.length >> 8, value.length & 0xff]
  return Buffer.concat([Buffer.of(tag, ...length), value])
}

const sequence = (...parts: Buffer[]) => tagged(0x30, ...parts)
const integer = (bytes: Buffer) => tagged(0x02, bytes)
const oid = (...bytes: number[]) => tagged(0x06, Buffer.of(...bytes))
const extension = (id: Buffer, value: Buffer) => sequence(id, tagged(0x04, value))

/** "YYMMDDhhmmssZ" */
const time = (at: number) =>
  tagged(0x17, Buffer.from(`${new Date(at).toISOString().replace(/[-:T]/g, '').slice(2, 14)}Z`))
