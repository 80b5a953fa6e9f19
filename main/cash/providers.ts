/*
 * Adds up payment groups by who processed them and by kind of payment. providerIdentity gives each
 * group a stable key and a label, and providerBreakdown merges the groups whose kind and key
 * agree. The order of the tests in providerIdentity matters, since the first one that fits
 * decides.
 */
import { roundCurrency } from '../../common/money'
import type { PaymentGroup, ProviderFigures } from '../../common/selling/cash'
import { asPaymentKind, type PaymentKind } from '../../common/selling/payment-kinds'

type Method = Pick<PaymentGroup, 'provider' | 'method_code' | 'method_name' | 'kind'>
type Identity = { key: string; label: string }

const kindLabels: Record<PaymentKind, string> = {
  cash: 'Dinheiro',
  pix: 'PIX manual',
  debit_card: 'Cartão de débito',
  credit_card: 'Cartão de crédito',
  credit: 'Fiado / convênio',
  voucher: 'Outros',
  custom: 'Outros',
}

/**
 * Tried from top to bottom against lower-case text, so the patterns must be written in lower case.
 */
const brands: [pattern: RegExp, key: string, label: string][] = [
  [/stone/, 'stone', 'Stone'],
  [/mercado.?pago|pix_mp|point/, 'mercado_pago', 'Mercado Pago'],
  [/pag.?bank|pagseguro/, 'pagbank', 'PagBank / PagSeguro'],
  // Short names count as words only: "benefício" and "rede" hide in too many others.
  [/(?<![\p{L}\p{N}])efi(?![\p{L}\p{N}])|gerencianet/u, 'efi', 'Efí Bank'],
]
/**
 * Kept apart from the brands because these are tried only after the test for manual methods. A
 * debit card method called 'Cielo manual' therefore keeps its own code as key and is not added to
 * Cielo.
 */
const acquirers: typeof brands = [
  [/(?<![\p{L}\p{N}])rede(?![\p{L}\p{N}])/u, 'rede', 'Rede'],
  [/cielo/, 'cielo', 'Cielo'],
  [/getnet/, 'getnet', 'Getnet'],
  [/safrapay/, 'safrapay', 'SafraPay'],
  [/sicredi/, 'sicredi', 'Sicredi'],
]

/** Who processed a payment, told from all that its method is called. */
function providerIdentity({ provider, method_code: code, method_name: name, kind }: Method): Identity {
  // Missing parts become empty texts, so the words 'null' and 'undefined' do not get into what is
  // matched.
  const text = `${provider ?? ''} ${code ?? ''} ${name ?? ''}`.trim().toLowerCase()
  const named = (list: typeof brands): Identity | undefined => {
    const found = list.find(([pattern]) => pattern.test(text))
    return found && { key: found[1], label: found[2] }
  }
  // Comes before the kind is looked at, so a brand found in the text wins even over cash.
  const brand = named(brands)
  if (brand) return brand
  if (kind === 'cash') return { key: 'cash', label: kindLabels.cash }
  if (provider === 'customer_credit') return { key: provider, label: 'Crédito do cliente' }
  // Manual Pix methods share one key whatever they are called; manual methods of other kinds stay
  // apart by their code.
  if (/manual|chave|est[aá]tic/.test(text))
    return kind === 'pix'
      ? { key: 'manual', label: kindLabels.pix }
      : { key: code || kind, label: name || kindLabels[asPaymentKind(kind)] }
  // With no known name left, the key is made from the provider, or else from the code: 'Banco
  // XYZ-2' becomes 'banco_xyz_2'. The inner 'other' catches a text of nothing but spaces, which
  // trims to an empty key.
  return (
    named(acquirers) ?? {
      key:
        (provider || code || 'other')
          .trim()
          .toLowerCase()
          .replace(/[^a-z0-9]+/g, '_') || 'other',
      label: (provider || name || code || 'Outro meio').trim(),
    }
  )
}

/** What each provider took, by kind of payment, largest first. */
export function providerBreakdown(payments: PaymentGroup[]): ProviderFigures[] {
  const entries = new Map<string, ProviderFigures>()
  for (const group of payments) {
    const { key, label } = providerIdentity(group)
    // The kind is part of the place, so debit and credit cards of one provider remain two entries,
    // such as 'debit_card:stone' and 'credit_card:stone'. The label is that of the first group
    // that lands there.
    const place = `${group.kind}:${key}`
    const entry = entries.get(place) ?? {
      key,
      label,
      kind: group.kind,
      gross: 0,
      net: 0,
      fees: 0,
      saleCount: 0,
      methods: [],
    }
    entries.set(place, entry)
    // Rounded at each step so that floating-point noise cannot build up: 0.1 and 0.2 give 0.3, not
    // 0.30000000000000004.
    entry.gross = roundCurrency(entry.gross + group.grossTotal)
    entry.net = roundCurrency(entry.net + group.netTotal)
    entry.fees = roundCurrency(entry.fees + group.feeTotal)
    entry.saleCount += group.sale_count
    const method = group.method_name || group.method_code
    if (!entry.methods.includes(method)) entry.methods.push(method)
  }
  // Entries with equal gross totals keep the order in which they first appeared, because the sort
  // is stable.
  return [...entries.values()].sort((one, other) => other.gross - one.gross)
}
