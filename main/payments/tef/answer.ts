/*
 * Turns what a TEF bridge prints into a small result with fixed fields. Parsing finds the JSON in
 * the text, and cleaning then drops keys that speak of card data, reads each field under several
 * possible names and limits its characters and length. Cleaning accepts any value, and one that is
 * not a record yields the status "error" with empty fields. Text without any JSON throws instead,
 * because the outcome of the payment is then unknown.
 */
import { isRecord } from '../../../common/json'
import { Failure } from '../../frame/failure'

/** What is kept of a bridge's answer. Nothing else of it goes anywhere: it may hold card data. */
export type TefResult = {
  /** "approved", "pending_confirmation", "declined", "cancelled", "reversed", "error" or the bridge's own word. */
  status: string
  providerReference: string
  nsu: string
  authorizationCode: string
  cardBrand: string
  /**
   * At most four digits, even when the bridge sends the whole number under this key.
   */
  cardLast4: string
  message: string
  hostNsu: string
  transactionDate: string
  transactionTime: string
  networkName: string
  receiptCustomer: string
  receiptMerchant: string
  functionCode: string
  pendingKey: string
  confirmationRequired: boolean
}

/** A bridge may tell how it goes on and end with its answer. */
export function tefParseBridgeResponse(text: string): unknown {
  // Trimming also removes a byte order mark at the start, which JSON.parse would refuse.
  const whole = text.trim()
  if (!whole) return {}
  const lines = whole
    .split(/\r?\n/)
    .map(line => line.trim())
    .filter(line => line)
    .reverse()
  // The whole text goes first, for JSON that is spread over several lines. After that the lines
  // are tried from the last to the first, so the final answer wins over JSON printed on the way.
  for (const candidate of [whole, ...lines]) {
    try {
      return JSON.parse(candidate)
    } catch {
      // Words for whoever watches.
    }
  }
  // The program ran: nobody knows whether the customer has paid.
  throw new Failure('TEF_BRIDGE_ERROR', 'O bridge TEF não devolveu uma resposta JSON válida.')
}

const cardData = /pan|cardnumber|carddata|track|emvdata|cvv|cvc|password|pin|senha|cryptogram/
/**
 * Case and punctuation are removed first, so "Track-2" is compared as "track2". The words match
 * anywhere in a key, so a new field whose name contains one of them would read as absent.
 */
const isCardData = (key: string) => cardData.test(key.toLowerCase().replace(/[^a-z0-9]/g, ''))

const synonyms: Record<string, string> = {
  approved: 'approved',
  aprovado: 'approved',
  success: 'approved',
  ok: 'approved',
  confirmed: 'approved',
  confirmado: 'approved',
  pending_confirmation: 'pending_confirmation',
  'pending-confirmation': 'pending_confirmation',
  authorized: 'pending_confirmation',
  autorizado: 'pending_confirmation',
  pendente_confirmacao: 'pending_confirmation',
  declined: 'declined',
  recusado: 'declined',
  denied: 'declined',
  negado: 'declined',
  cancelled: 'cancelled',
  canceled: 'cancelled',
  cancelado: 'cancelled',
  reversed: 'reversed',
  undone: 'reversed',
  desfeito: 'reversed',
  revertido: 'reversed',
}

function statusOf(value: string): string {
  const word = value.trim().toLowerCase()
  if (!word) return 'error'
  // The own-property check keeps a word such as "constructor" from finding an inherited member. An
  // unknown word is passed on in lower case, cut to 60 characters.
  return Object.hasOwn(synonyms, word) ? synonyms[word]! : word.slice(0, 60)
}

/** The number of a card, as a talkative bridge may write it into its messages: its last four digits are enough. */
export const withoutCardNumbers = (text: string): string =>
  text.replace(/\b\d(?:[ -]?\d){14,18}\b/g, number => {
    // The pattern takes 15 to 19 digits, so a CNPJ with its 14 is not touched. Longer references
    // that fail the check digit also stay readable.
    const digits = number.replace(/\D/g, '')
    return hasCheckDigit(digits) ? `•••• ${digits.slice(-4)}` : number
  })

function hasCheckDigit(digits: string): boolean {
  // The Luhn sum: from the right, every second digit is doubled, less 9 if it exceeds 9. For 4111
  // 1111 1111 1111 that is 8 from the plain ones, 14 from seven doubled ones and 8 from the 4, so
  // 30, which divides by 10.
  const sum = [...digits].reverse().reduce((total, digit, at) => {
    const value = Number(digit) * (at % 2 ? 2 : 1)
    return total + (value > 9 ? value - 9 : value)
  }, 0)
  return sum % 10 === 0
}

export function tefSanitizeResult(answer: unknown): TefResult {
  const fields = new Map(Object.entries(isRecord(answer) ? answer : {}).filter(([key]) => !isCardData(key)))
  // Bridges of several makers: the first key that is there counts, even an empty one.
  const first = (...keys: string[]) =>
    keys.map(key => fields.get(key)).find(value => value !== null && value !== undefined)
  const text = (...keys: string[]) => String(first(...keys) ?? '')
  // The allowed characters are placed inside a negated character class, so a literal hyphen has to
  // stand last in the list.
  const only = (allowed: string, length: number, ...keys: string[]) =>
    text(...keys)
      .replace(new RegExp(`[^${allowed}]`, 'g'), '')
      .slice(0, length)
  const code = 'A-Za-z0-9-'
  const name = 'A-Za-z0-9 ._-'
  // The backslashes are doubled because the RegExp constructor reads the escapes. Line breaks and
  // accented letters stay in receipts, while box-drawing signs and emoji fall out.
  const printable = '\\t\\n\\r\\u0020-\\u007e\\u00a0-\\u024f'
  const required = first(
    'confirmationRequired',
    'confirmation_required',
    'requiresConfirmation',
    'requires_confirmation',
  )
  // In the message, line breaks become spaces before card numbers are masked, so a number broken
  // over two lines is still recognized. The cut to 500 comes last; made earlier, it could leave
  // part of a number too short to be masked.
  return {
    status: statusOf(text('status', 'result', 'situacao')),
    providerReference: text(
      'providerReference',
      'provider_reference',
      'transactionId',
      'transaction_id',
      'reference',
      'referencia',
    ).slice(0, 160),
    nsu: only(code, 60, 'nsu', 'NSU'),
    authorizationCode: only(code, 60, 'authorizationCode', 'authorization_code', 'authCode', 'codigoAutorizacao'),
    cardBrand: only(name, 60, 'cardBrand', 'card_brand', 'brand', 'bandeira'),
    cardLast4: text('cardLast4', 'card_last4', 'last4', 'ultimos4').replace(/\D/g, '').slice(-4),
    message: withoutCardNumbers(
      text('message', 'mensagem', 'errorMessage', 'error_message').replace(/[\r\n\t]+/g, ' '),
    ).slice(0, 500),
    hostNsu: only(code, 60, 'hostNsu', 'host_nsu', 'nsuHost', 'nsu_host'),
    transactionDate: only('0-9-', 10, 'transactionDate', 'transaction_date', 'dataTransacao'),
    transactionTime: only('0-9:', 8, 'transactionTime', 'transaction_time', 'horaTransacao'),
    networkName: only(name, 80, 'networkName', 'network_name', 'rede'),
    receiptCustomer: only(
      printable,
      12_000,
      'receiptCustomer',
      'receipt_customer',
      'customerReceipt',
      'comprovanteCliente',
    ),
    receiptMerchant: only(
      printable,
      12_000,
      'receiptMerchant',
      'receipt_merchant',
      'merchantReceipt',
      'comprovanteLoja',
    ),
    functionCode: only('A-Za-z0-9._-', 40, 'functionCode', 'function_code', 'modalidade', 'modalidadePagamento'),
    pendingKey: only('A-Za-z0-9._-', 160, 'pendingKey', 'pending_key', 'pendingTransactionId'),
    confirmationRequired: required === 1 || required === '1' || String(required).toLowerCase() === 'true',
  }
}
