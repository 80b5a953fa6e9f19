/*
 * Shows what came in, what goes out and the money left between them, and records how that
 * difference was settled. CheckedExchange only displays, and takes a quote before saving or a
 * receipt afterwards, since both have the fields it reads. DifferenceEntry writes to the shared
 * exchange state through settleBy and confirmSettled. The sign of settlement rules the wording
 * throughout: above zero the customer pays, below zero the customer is paid.
 */
import { Banknote, CreditCard, type LucideIcon, QrCode, Wallet } from 'lucide-react'
import type { ExchangeMethod, ExchangeQuote, ExchangeReceipt } from '../../../main/returns/exchange/types'
import { Check } from '../../shell/kit/choices/Check'
import { MenuEntry } from '../../shell/kit/choices/MenuEntry'
import { moneyText } from '../../shell/kit/fields/money-text'
import type { Exchange } from './use-exchange'

/**
 * Without restock the line about stock is left out; false is different, and says the piece stays
 * out of the available stock.
 */
type Piece = { quantity: number; name: string; variantName: string; amount: number; restock?: boolean }

/**
 * The label carries the direction, so callers show the amount without its sign. A settlement of
 * -10 reads 'Devolver à cliente' with 10 beside it, 25 reads 'Receber da cliente', and 0 reads
 * 'Troca sem diferença'.
 */
export const settledAs = (settlement: number): string =>
  settlement ? (settlement > 0 ? 'Receber da cliente' : 'Devolver à cliente') : 'Troca sem diferença'

/** Pieces against pieces, and what is left between them. */
export function CheckedExchange({ of, priceMode }: { of: ExchangeQuote | ExchangeReceipt; priceMode?: string }) {
  const { returns, replacements, returned, replacement, debtReduction, settlement, reason } = of
  return (
    <>
      <div className="exchanged">
        <Pieces title="Recebemos da cliente" pieces={returns} />
        <Pieces title="Entregamos no lugar" pieces={replacements} />
      </div>
      <dl className="exchange-sums">
        <Sum name="Peças devolvidas" of={returned} />
        <Sum name="Novas peças" of={replacement} />
        {debtReduction > 0 && <Sum name="Abatimento no fiado/carnê" of={debtReduction} />}
        <Sum name={settledAs(settlement)} of={Math.abs(settlement)} />
      </dl>
      <p>
        Motivo: <b>{reason}</b>
      </p>
      {priceMode && (
        <small className="quiet">
          Preços das novas peças: {priceMode}. O valor das peças devolvidas considera o desconto do cupom original.
        </small>
      )}
    </>
  )
}

const Sum = ({ name, of }: { name: string; of: number }) => (
  <div>
    <dt>{name}</dt>
    <dd>{moneyText(of)}</dd>
  </div>
)

/**
 * Empty names are filtered out before joining, so a piece without a variant shows no stray bullet:
 * 'Blusa' with 'M' gives 'Blusa • M', with an empty variant just 'Blusa'.
 */
const Pieces = ({ title, pieces }: { title: string; pieces: readonly Piece[] }) => (
  <section>
    <h3>{title}</h3>
    <ul className="bill">
      {pieces.map(({ quantity, name, variantName, amount, restock }, at) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: they stay as they are.
        <li key={at}>
          <span className="two">
            <span>
              {quantity} × {[name, variantName].filter(Boolean).join(' • ')}
            </span>
            {restock !== undefined && (
              <small className="quiet">{restock ? 'Volta ao estoque' : 'Fora do estoque disponível • análise'}</small>
            )}
          </span>
          {moneyText(amount)}
        </li>
      ))}
    </ul>
  </section>
)

/**
 * The first entry of each row is the code that goes to settleBy and is compared with
 * settled.method; the last is only shown. Debit and credit share an icon, so the name has to tell
 * them apart.
 */
const methods: readonly [ExchangeMethod, LucideIcon, string][] = [
  ['cash', Banknote, 'Dinheiro'],
  ['pix', QrCode, 'Pix conferido'],
  ['debit', CreditCard, 'Cartão de débito'],
  ['credit', CreditCard, 'Cartão de crédito'],
  ['other', Wallet, 'Outro meio'],
]

/** How the difference was handed over. Nothing is charged here. */
export function DifferenceEntry({ state }: { state: Exchange }) {
  const { settled, settleBy, confirmSettled, busy } = state
  // Needs a quote, which the dialog ensures by rendering this in the 'check' step only.
  const { settlement } = state.quote!
  // An even exchange has nothing to hand over, so neither a method nor a confirmation is asked
  // for.
  if (!settlement) return null
  return (
    <>
      <fieldset className="menu settlement" aria-label="Forma de acerto">
        <legend>Forma de acerto</legend>
        {methods.map(([method, icon, name]) => (
          <MenuEntry
            key={method}
            icon={icon}
            aria-pressed={settled.method === method}
            disabled={!!busy}
            onClick={() => settleBy(method)}
          >
            {name}
          </MenuEntry>
        ))}
      </fieldset>
      <Check checked={settled.confirmed} disabled={!!busy} onChange={confirmSettled}>
        {settlement > 0 ? 'Confirmei o recebimento da diferença' : 'Confirmei a devolução da diferença à cliente'}
      </Check>
      <small className="quiet">
        Registra o acerto já realizado. Não cobra nem estorna automaticamente no banco ou na maquininha.
      </small>
    </>
  )
}
