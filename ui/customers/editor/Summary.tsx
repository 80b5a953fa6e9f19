/*
 * Sums up the customer beside the editor: name, document, phone, address, and what is owed or
 * still free to spend. It reads the record on the table, so it follows the typing before anything
 * is saved. Debt and last purchase appear for stored customers only, while the credit limit is
 * shown for new ones too.
 */
import { documentText } from '../../../common/documents'
import { numberOf, textOf } from '../../../common/fields'
import { phoneText } from '../../../common/text'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { Initials } from '../../shell/kit/figures/Initials'
import { Line } from '../../shell/kit/figures/Line'
import { useRecord } from '../../shell/kit/record/record'
import { formatDate } from '../../shell/words/dates'
import { isStored } from './customer'
import { addressLines } from './holds'

/** The customer as papers name them, and what they owe. */
export function Summary() {
  const { record } = useRecord()
  // An empty list is replaced by a sentence saying that no address was given.
  const address = addressLines(record)
  // The overdue line appears only above 0, beside the whole debt.
  const [debt, late] = [numberOf(record.debt_open), numberOf(record.debt_overdue)]
  // A limit of 0 reads "Sem limite". Otherwise the debt is taken off and the rest never falls
  // below 0: a limit of 500 with 620 owed leaves 0. Store credit is no part of that sum and has a
  // line of its own.
  const [limit, credit] = [numberOf(record.credit_limit), numberOf(record.store_credit_balance)]
  return (
    <section className="aside" aria-label="Resumo do cliente">
      <div className="profile">
        <Initials of={textOf(record.name) || 'CL'} />
        <Head
          above={documentText(record.document)}
          title={textOf(record.name) || 'Novo cliente'}
          below={phoneText(record.whatsapp) || 'Sem telefone'}
        />
      </div>
      <p className="two">
        {address.length ? address.map(line => <span key={line}>{line}</span>) : 'Endereço não informado'}
      </p>
      <dl className="bill">
        {isStored(record) && (
          <>
            <Line name="Saldo devedor" strong>
              {moneyText(debt)}
            </Line>
            {late > 0 && (
              <Line name="Atrasado" strong>
                <span className="loss">{moneyText(late)}</span>
              </Line>
            )}
          </>
        )}
        <Line name={limit > 0 ? 'Limite livre' : 'Limite de crédito'}>
          {limit > 0 ? moneyText(Math.max(0, limit - debt)) : 'Sem limite'}
        </Line>
        {credit > 0 && <Line name="Crédito do cliente">{moneyText(credit)}</Line>}
        {isStored(record) && (
          <Line name="Última compra">
            {/* The list knows the latest purchase that still counts. */}
            {formatDate('last_purchase_calc' in record ? record.last_purchase_calc : record.last_purchase_at)}
          </Line>
        )}
      </dl>
    </section>
  )
}
