/*
 * Finds out whom a PFX belongs to by letting PowerShell open it on Windows. The bytes go into a
 * temporary file, the script prints one certificate as JSON, and the subject in that JSON is
 * searched for 14-character document numbers. The temporary file is removed whether the script
 * succeeds or fails. A failed run or unreadable output rejects, and the caller decides what that
 * means for the certificate.
 */
import { randomBytes } from 'node:crypto'
import { rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { documentOf, isValidCpfCnpj } from '../../../common/documents'
import { textOf } from '../../../common/fields'
import { isRecord, type JsonRecord } from '../../../common/json'
import { powershell } from '../../../desktop/system/windows-programs'
import { messageOf } from '../../frame/failure'
import { state } from '../../frame/state'

type Candidate = { value: string; source: string }

/** Whom a certificate belongs to. */
export type CertificateHolderInfo = {
  /** 14 digits, or empty. */
  subjectCnpj: string
  subjectCnpjSource: string
  subject: string
  issuer: string
  commonName: string
  thumbprint: string
  validFrom: string
  validUntil: string
  hasPrivateKey: boolean
  certificateCount: number
  candidates: Candidate[]
}

/** Of a file's certificates the holder's own has the key; after a renewal the newest counts. */
const script = `
$ErrorActionPreference = 'Stop'
[Console]::OutputEncoding = New-Object System.Text.UTF8Encoding $false
$all = New-Object System.Security.Cryptography.X509Certificates.X509Certificate2Collection
$storage = [System.Security.Cryptography.X509Certificates.X509KeyStorageFlags]'EphemeralKeySet, Exportable'
$all.Import($env:QUORVO_PFX_PATH, $env:QUORVO_PFX_PASSWORD, $storage)
$own = $all | Where-Object { $_.HasPrivateKey } | Sort-Object NotAfter -Descending | Select-Object -First 1
if (-not $own) { throw 'Nenhum certificado com chave privada foi encontrado no PFX/P12.' }
[PSCustomObject]@{
  subject = $own.Subject
  issuer = $own.Issuer
  commonName = $own.GetNameInfo('SimpleName', $false)
  thumbprint = $own.Thumbprint
  validFrom = $own.NotBefore.ToUniversalTime().ToString('o')
  validUntil = $own.NotAfter.ToUniversalTime().ToString('o')
  hasPrivateKey = $own.HasPrivateKey
  certificateCount = $all.Count
} | ConvertTo-Json -Compress
`

/** Null where the computer is no Windows: there nobody reads the holder. */
export async function inspectPfxOwnerWindows(pfx: Uint8Array, password: string): Promise<CertificateHolderInfo | null> {
  if (process.platform !== 'win32') return null
  const name = `quorvo-cert-${process.pid}-${Date.now()}-${randomBytes(5).toString('hex')}.pfx`
  const path = join(state.desktop.folder('temp'), name)
  try {
    // The flag 'wx' fails if the name is already taken, so no existing file is overwritten. The
    // mode limits the file to its owner where the system honours it.
    await writeFile(path, pfx, { mode: 0o600, flag: 'wx' })
    // The await has to stay inside the try: without it the finally block would delete the file
    // while PowerShell still needs it.
    return holderOf(await runScript(path, password))
  } finally {
    // A failed deletion is swallowed, since an error thrown here would replace the holder or the
    // script's own error.
    await rm(path, { force: true }).catch(() => {})
  }
}

/** The password goes through the environment: everybody on the computer can read command lines. */
async function runScript(path: string, password: string): Promise<JsonRecord> {
  const args = ['-NoLogo', '-NoProfile', '-NonInteractive', '-ExecutionPolicy', 'Bypass', '-Command', script]
  const { code, output, errors } = await state.machine.run(powershell(), args, {
    env: { QUORVO_PFX_PATH: path, QUORVO_PFX_PASSWORD: password },
    limitMs: 8000,
    limitBytes: 1024 * 1024,
  })
  // What the script wrote to its error stream becomes the message, so its own throw about a
  // missing private key reaches the caller.
  if (code !== 0)
    throw new Error(Buffer.from(errors).toString().trim() || 'Falha ao identificar o titular do certificado')
  try {
    const read: unknown = JSON.parse(Buffer.from(output).toString())
    // Thrown inside the try on purpose of the wrapping below: valid JSON that is no object gets
    // the same message as broken JSON.
    if (!isRecord(read)) throw new Error('resposta vazia')
    return read
  } catch (error) {
    throw new Error(`Não foi possível interpretar os dados do certificado titular: ${messageOf(error)}`)
  }
}

function holderOf(read: JsonRecord): CertificateHolderInfo {
  const subject = textOf(read.subject)
  // The first candidate with valid check digits is the holder. If none is valid the first one
  // found is still given, so subjectCnpj may hold a number that fails the check.
  const candidates = holderCandidates(subject)
  // A certificate names others as well, such as the office that checked the papers.
  const holder = candidates.find(({ value }) => isValidCpfCnpj(value)) ?? candidates[0]
  return {
    subjectCnpj: holder?.value ?? '',
    subjectCnpjSource: holder?.source ?? '',
    subject,
    issuer: textOf(read.issuer),
    commonName: textOf(read.commonName),
    thumbprint: textOf(read.thumbprint),
    validFrom: textOf(read.validFrom),
    validUntil: textOf(read.validUntil),
    hasPrivateKey: read.hasPrivateKey === true,
    certificateCount: Number(read.certificateCount) || 0,
    candidates,
  }
}

/** Where a certificate's subject says its holder's CNPJ, the surest place first. */
export function holderCandidates(subject: string): Candidate[] {
  // A pattern without a group, like the last one below, yields its whole match; the others yield
  // what their group caught.
  const all = (pattern: RegExp) => Array.from(subject.matchAll(pattern), ([whole, value = whole]) => value)
  // The order ranks the sources, as holderOf takes the first valid value. For
  // "CN=LOJA:11.222.333/0001-81" the second pattern catches the 18 characters after the colon, and
  // a quoted CN may contain commas. The third finds 14 digits anywhere but refuses a part of a
  // longer run, so 17 digits in a row give nothing.
  const found: [source: string, texts: string[]][] = [
    ['serialNumber do titular', all(/(?:SERIALNUMBER|(?:OID\.)?2\.5\.4\.5)\s*=\s*([^,]*)/gi)],
    ['CN do titular', all(/\bCN\s*=\s*(?:"[^"]*|[^,"]*)[:\s]([A-Z\d./-]{14,18})"?\s*(?=,|$)/gi)],
    ['Subject do certificado titular', all(/(?<!\d)(?:\d[./-]?){13}\d(?!\d)/g)],
  ]
  // Lengths are compared after documentOf, so a CPF with its 11 digits drops out. One number found
  // by several patterns stays in the list once for each.
  return found
    .flatMap(([source, texts]) => texts.map(text => ({ value: documentOf(text), source })))
    .filter(({ value }) => value.length === 14)
}
