/*
 * Lays out the limits, balances, discount, price table and notes of a customer, tied by name to
 * the record of the surrounding dialog. The credit limit alone is given its value explicitly,
 * since its 0 has to look different from an amount.
 */
import { numberOf } from '../../../common/fields'
import { MoneyField, NumberField, SelectField, TextAreaField, TextField } from '../../shell/kit/record/fields'
import { useRecord } from '../../shell/kit/record/record'
import { priceTables } from './holds'

/** What the shop grants, and what it should remember. */
export function CreditPart() {
  // Needed for the credit limit only. A 0 is turned into null, which leaves the field empty with
  // "Sem limite" in it, while a limit of 500 is passed on as 500. Giving the field its name alone
  // would lose that distinction.
  const { record } = useRecord()
  return (
    <>
      <div className="fields">
        <MoneyField
          name="credit_limit"
          label="Limite de crédito"
          // 0 refuses nobody: a figure there would say the opposite.
          value={numberOf(record.credit_limit) || null}
          placeholder="Sem limite"
        />
        <MoneyField
          name="store_credit_balance"
          label="Crédito disponível do cliente"
          hint="Saldo positivo trazido de outro sistema"
          required
        />
        <MoneyField name="cashback_balance" label="Saldo de cashback" required />
        <NumberField name="loyalty_points" label="Pontos de fidelidade" decimals={2} />
        <NumberField name="authorized_discount" label="Desconto autorizado (%)" decimals={2} max={100} />
        <SelectField name="price_table" label="Tabela de preço" usual="retail" options={priceTables} />
        <TextField name="tags" label="Tags" placeholder="VIP, atacado, recorrente" full />
      </div>
      <div className="fields">
        <TextAreaField name="notes" label="Observações" full={false} rows={7} />
        <TextAreaField
          full={false}
          name="booklet_payment_instructions"
          label="Instrução padrão do carnê para este cliente"
          hint="Se ficar vazio, será usada a instrução padrão da empresa"
          rows={4}
          placeholder="Ex.: Após pagar, envie o comprovante para o número de atendimento."
        />
      </div>
    </>
  )
}
