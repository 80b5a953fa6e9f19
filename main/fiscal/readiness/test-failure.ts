/*
 * Swaps the raw text of a failed test for an instruction the reader can follow. The message and
 * the body are searched together for known refusals, with measured numbers left out, while
 * technicalError keeps the complete text.
 */
import type { JsonRecord } from '../../../common/json'

/* What the known refusals of a test mean for the person who reads them. */

const rates = /\b1026\b|al[íi]quota do ibs da uf inv[áa]lida/i

/**
 * The first rule that fits wins, so the order matters. Without a third entry the error serves as
 * the message too.
 */
const known: [said: RegExp, error: string, message?: string][] = [
  [/\bvDesc\b/i, 'Falha na geração do desconto no XML. Atualize o emissor fiscal e repita somente este teste.'],
  [
    /\b245\b|n[ãa]o est[áa] habilitado para NFC-e|CNPJ emitente n[ãa]o cadastrado/i,
    'Rejeição 245 em homologação: CNPJ do emitente não cadastrado na base usada pela SEFAZ. O envio chegou a SP como NFC-e modelo 65 e ambiente 2; confirme no credenciamento da NFC-e se este estabelecimento/CNPJ está liberado também para homologação. CSC incorreto possui outras validações e não é a causa informada pelo código 245.',
  ],
  [
    /Element.*\bCEP\b|\bCEP\b.*pattern/i,
    'CEP fiscal inválido. Digite exatamente os 8 dígitos; o PDV não adiciona zero automaticamente. Salve novamente os dados da empresa e repita somente um teste.',
  ],
  [
    rates,
    'Rejeição 1026 - alíquota IBS UF inválida',
    'O PDV enviou pIBSUF=0,1%, pIBSMun=0% e pCBS=0,9% conforme as regras de 2026. Atualize também o emissor fiscal do servidor para aceitar essas tags.',
  ],
]

/** All that a failure says, for support. */
export const failureText = (message: string, body: JsonRecord): string =>
  Object.keys(body).length ? `${message} | ${JSON.stringify(body)}` : message

/** A duration of 245 ms is no refusal 245. */
const withoutMeasures = (name: string, value: unknown) =>
  typeof value === 'number' && name !== 'cStat' ? undefined : value

export function testFailure(message: string, body: JsonRecord) {
  // JSON.stringify drops a property whose replacer returns undefined: {"responseTimeMs":245} is
  // searched as {}. A numeric cStat and codes written as text remain.
  const text = `${message} | ${JSON.stringify(body, withoutMeasures)}`
  // An unknown refusal keeps its own words; the null only fills the place of the rule.
  const [, error, advice] = known.find(([said]) => said.test(text)) ?? [null, message || 'Falha no teste fiscal']
  const technicalError = failureText(message, body)
  // Tested separately, so it is true even where an earlier rule supplied the error.
  return { error, message: advice ?? error, technicalError, rtc2026Applied: rates.test(text) }
}
