/*
 * Checks validateLocalPfx with certificate files from the test folder, and holderCandidates with
 * plain subject texts. The desktop and the machine are in-memory ones, made anew for each test, so
 * no PowerShell runs: machine.answer plays its part. The Windows path is reached by changing
 * process.platform, which is put back after each test.
 */
import { readFileSync } from 'node:fs'
import { readdir } from 'node:fs/promises'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { memoryDesktop } from '../../../desktop/memory/desktop'
import type { MemoryMachine } from '../../../desktop/memory/machine'
import { testCertificate } from '../../../tests/certificate/certificate'
import { failureCode } from '../../frame/failure'
import { state } from '../../frame/state'
import { holderCandidates } from './holder'
import { validateLocalPfx } from './pfx'

/**
 * The other certificates lie in the same folder as the test certificate, so just the file name in
 * its path is exchanged.
 */
const read = (name: string) =>
  readFileSync(testCertificate.path.replace(testCertificate.fileName, name)).toString('base64')
const good = read(testCertificate.fileName)
const { password } = testCertificate
const photo = Buffer.from('ffd8ffe000104a46494600010101006000600000ffdb', 'hex').toString('base64')

const platform = process.platform
let machine: MemoryMachine
beforeEach(() => {
  const pair = memoryDesktop()
  machine = pair.machine
  Object.assign(state, pair)
})
afterEach(() => void Object.defineProperty(process, 'platform', { value: platform }))

// The empty file has no code because it is refused by a plain Error before OpenSSL sees it. The
// photo matches neither the password nor the key pattern and ends at the last refusal, which fits
// any text.
test.each([
  ['a wrong password', good, 'errada', 'CERTIFICATE_PASSWORD_INVALID', 'Senha incorreta do certificado A1.'],
  ['no password', good, '', 'CERTIFICATE_PASSWORD_INVALID', 'Senha incorreta'],
  ['no key', read('a1-sem-chave.pfx'), password, 'CERTIFICATE_PRIVATE_KEY_MISSING', 'sem chave privada'],
  ['a photo', photo, password, 'CERTIFICATE_FILE_INVALID', 'Arquivo PFX/P12 inválido'],
  ['nothing', '', password, '', 'Arquivo de certificado vazio'],
])('a certificate with %s is refused in words', async (_, file, typed, code, message) => {
  // The rejection becomes a value, so message and code can both be checked.
  const failure = await validateLocalPfx(file, typed).catch(error => error)
  expect(failure.message).toContain(message)
  expect(failureCode(failure)).toBe(code)
})

test('a good one passes, and so does one in the cipher of former years', async () => {
  expect(await validateLocalPfx(good, password)).toMatchObject({
    hasPrivateKey: true,
    certificate: null,
    inspectionError: '',
  })
  // Node reports this cipher as unsupported, which openPfx answers with false instead of a
  // refusal.
  expect(await validateLocalPfx(read('a1-cifra-antiga.pfx'), password)).toMatchObject({ hasPrivateKey: false })
})

test('Windows names the holder; file and password leave no trace', async () => {
  Object.defineProperty(process, 'platform', { value: 'win32' })
  const subject = 'CN=MERCEARIA DA RITA LTDA:11.222.333/0001-81, OU=99888777000100, O=ICP-Brasil, C=BR'
  let kept = ''
  // The file is read during the run, as it is gone once validateLocalPfx returns.
  machine.answer = ({ env }) => {
    kept = readFileSync(env.QUORVO_PFX_PATH!).toString('base64')
    return { output: JSON.stringify({ subject, hasPrivateKey: true, certificateCount: 3 }) }
  }
  // The OU holds 14 digits too, but the number in the CN ranks before it.
  const { certificate } = await validateLocalPfx(good, password)
  expect(certificate).toMatchObject({
    subjectCnpj: '11222333000181',
    subjectCnpjSource: 'CN do titular',
    certificateCount: 3,
  })
  expect(kept).toBe(good)
  expect(machine.calls[0]!.args.join(' ')).not.toContain(password)

  // A script that fails costs the holder's name alone: the check still resolves, with the error
  // text in inspectionError.
  machine.answer = () => ({ code: 1, errors: 'Acesso negado.' })
  expect(await validateLocalPfx(good, password)).toMatchObject({ certificate: null, inspectionError: 'Acesso negado.' })
  // Covers both runs above, the good one and the failed one.
  expect(await readdir(state.desktop.folder('temp'))).toEqual([])
})

test('a subject names its holder in several places', () => {
  const subject = 'SERIALNUMBER = 11222333000181, CN="LOJA, FILIAL 2:11222333000181", OU=12345678901234567'
  // The free search finds the serial number and the CN's number once more, hence four entries. The
  // 17 digits in the OU add none.
  expect(holderCandidates(subject).map(({ source }) => source)).toEqual([
    'serialNumber do titular',
    'CN do titular',
    'Subject do certificado titular',
    'Subject do certificado titular',
  ])
  // The free search knows digits only, so a number with letters is found by the CN pattern alone.
  const withLetters = 'CN=EMPORIO NOVO ADMINISTRADORA:12ABC34501DE35, OU=Certificado Digital'
  expect(holderCandidates(withLetters)).toEqual([{ value: '12ABC34501DE35', source: 'CN do titular' }])
})
