import { documentOf, isValidCpfCnpj } from '../../../common/documents'
import { digitsOf } from '../../../common/text'
import { validatePixPayload } from './emv'

const keyTypes = ['random', 'cpf', 'cnpj', 'email', 'phone'] as const
export type PixKeyType = (typeof keyTypes)[number]
export type PixKey = { key: string; keyType: PixKeyType }

const uuid = /^[0-9a-f]{8}(-[0-9a-f]{4}){3}-[0-9a-f]{12}$/i
/** Its first twelve signs may be letters. */
const cnpj = /^[A-Z\d]{12}\d{2}$/i
const email = /^[^\s@]+@[^\s@]+\.[^\s@]+$/

const isValidCpfPix = (digits: string): boolean => /^\d{11}$/.test(digits) && isValidCpfCnpj(digits)

/** What a key looks like. Eleven digits are a CPF when they add up, else a mobile number. */
function inferPixKeyType(text: string): PixKeyType {
  const key = text.trim()
  if (/^\d{11}$/.test(key)) return isValidCpfPix(key) ? 'cpf' : 'phone'
  if (/^\d{10}$/.test(key) || /^\+[1-9]\d{7,14}$/.test(key)) return 'phone'
  if (cnpj.test(key)) return 'cnpj'
  return email.test(key) ? 'email' : 'random'
}

/** The key as the banks want it. A static "Copia e Cola" is taken for the key that it holds. */
export function normalizePixKey(given: unknown, type: unknown = 'random'): PixKey {
  const text = String(given ?? '').trim()
  let keyType = keyTypes.find(known => known === type) ?? 'random'
  if (text.startsWith('000201')) {
    const payload = validatePixPayload(text)
    if (!payload.valid) throw new Error(payload.error)
    if (payload.dynamic)
      throw new Error('O código informado é um Pix dinâmico. Use a chave Pix ou um Copia e Cola estático.')
    const key = payload.key.trim()
    if (!key) throw new Error('A chave não foi localizada dentro do Pix Copia e Cola.')
    return written(key, inferPixKeyType(key))
  }
  // With its dots gone an e-mail address is none any more: whoever means one says so.
  if (keyType === 'random' && !uuid.test(text)) keyType = inferPixKeyType(text.replace(/[()./\s-]/g, ''))
  return written(text, keyType)
}

function written(text: string, keyType: PixKeyType): PixKey {
  const digits = digitsOf(text)
  if (keyType === 'cpf') return ruled(digits, keyType, /^\d{11}$/, 'CPF Pix deve ter exatamente 11 números.')
  if (keyType === 'cnpj')
    return ruled(documentOf(text), keyType, cnpj, 'CNPJ Pix deve ter exatamente 14 números ou letras.')
  if (keyType === 'email')
    return ruled(text.toLowerCase(), keyType, /^(?=.{1,77}$)[^\s@]+@[^\s@]+\.[^\s@]+$/, 'Informe um e-mail Pix válido.')
  if (keyType === 'phone')
    return ruled(
      `+${digits.length === 10 || digits.length === 11 ? '55' : ''}${digits}`,
      keyType,
      /^\+55[1-9]\d{9,10}$/,
      'Celular Pix inválido. Use DDD e número; o sistema adiciona +55 automaticamente.',
    )
  return ruled(text.toLowerCase(), keyType, uuid, 'Chave aleatória inválida. Ela deve ter 36 caracteres e hífens.')
}

function ruled(key: string, keyType: PixKeyType, rule: RegExp, refusal: string): PixKey {
  if (!rule.test(key)) throw new Error(refusal)
  return { key, keyType }
}
