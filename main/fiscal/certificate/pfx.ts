import { createSecureContext } from 'node:tls'
import { now } from '../../frame/clock'
import { Failure, failureCode, messageOf } from '../../frame/failure'
import { type CertificateHolderInfo, inspectPfxOwnerWindows } from './holder'

/** What this computer could tell about a certificate file that opened. */
export type PfxCheck = {
  valid: true
  /** False for a file in an old cipher, whose key only the cloud can try. */
  hasPrivateKey: boolean
  sizeBytes: number
  validatedAt: string
  certificate: CertificateHolderInfo | null
  inspectionError: string
}

const refusals: [said: RegExp, code: string, message: string][] = [
  [
    /mac verify failure|password|bad decrypt|decrypt error|pkcs12.*cipherfinal/is,
    'CERTIFICATE_PASSWORD_INVALID',
    'Senha incorreta do certificado A1. O PFX/P12 não pôde ser aberto.',
  ],
  [
    /private key|no key|key values mismatch|key type mismatch/i,
    'CERTIFICATE_PRIVATE_KEY_MISSING',
    'Arquivo inválido ou sem chave privada.',
  ],
  [/^/, 'CERTIFICATE_FILE_INVALID', 'Arquivo PFX/P12 inválido ou incompatível.'],
]

/** Opens a certificate file with its password, before it is sent anywhere. */
export async function validateLocalPfx(contentBase64: unknown, password: unknown): Promise<PfxCheck> {
  const bytes = Buffer.from(String(contentBase64 ?? ''), 'base64')
  if (!bytes.length) throw new Error('Arquivo de certificado vazio ou Base64 inválido.')
  const passphrase = String(password ?? '')
  const hasPrivateKey = openPfx(bytes, passphrase)

  let certificate: CertificateHolderInfo | null = null
  let inspectionError = ''
  try {
    certificate = await inspectPfxOwnerWindows(bytes, passphrase)
  } catch (error) {
    // The file is good; only the holder's name stays unknown here.
    inspectionError = messageOf(error) || 'Falha ao identificar titular'
  }
  return { valid: true, hasPrivateKey, sizeBytes: bytes.length, validatedAt: now(), certificate, inspectionError }
}

/** Whether its private key was seen. */
function openPfx(pfx: Buffer, passphrase: string): boolean {
  try {
    createSecureContext({ pfx, passphrase })
    return true
  } catch (error) {
    // The password was right and the file is whole, as its seal says; many shops still have one of these.
    if (failureCode(error) === 'ERR_CRYPTO_UNSUPPORTED_OPERATION') return false
    const said = messageOf(error) || 'Falha OpenSSL desconhecida'
    const [, code, message] = refusals.find(([words]) => words.test(said))!
    throw new Failure(code, `${message} Detalhe técnico: ${said}`)
  }
}
