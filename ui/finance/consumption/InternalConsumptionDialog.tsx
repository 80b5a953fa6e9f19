import '../../../assets/styles/corrections.css'
import './consumption.css'
import { useEffect, useRef, useState } from 'react'
import { idOf, numberOf, textOf } from '../../../common/fields'
import type { Consumption } from '../../../common/finance/consumption'
import { lineTotal } from '../../../common/pricing/totals'
import type { CartLine, CheckoutCustomer } from '../../../common/selling/sale'
import { CashForm496 } from '../../cash/form/CashForm496'
import { digitsIn } from '../../cash/form/PinField'
import { moneyText } from '../../shell/kit/fields/money-text'
import { Head } from '../../shell/kit/figures/Head'
import { useAction, useRequest } from '../../shell/request'
import { formatQuantity3 } from '../../shell/words/formats'
import { ConsumptionPin } from './ConsumptionPin'
import { cartGoods } from './cart-goods'
import { nobody, type Subject, SubjectFields, subjectRequest } from './SubjectFields'
import { WhenAndWhy } from './WhenAndWhy'

/** Takes a whole cart out of the stock without selling it. The cart itself is its owner's to empty. */
export function InternalConsumptionDialog({
  cart,
  customer,
  onClose,
  onDone,
}: {
  cart: readonly CartLine[]
  customer: CheckoutCustomer
  onClose(): void
  onDone(stored: Consumption): void
}) {
  const customerId = idOf(customer.id)
  const [subject, setSubject] = useState<Subject>(
    customerId ? { kind: 'customer', record: { id: customerId, name: textOf(customer.name) }, name: '' } : nobody,
  )
  useFirstEmployee(subject, setSubject)
  const create = useAction('consumptions:create', onDone)
  const units = cart.reduce((sum, { quantity }) => sum + numberOf(quantity), 0)

  return (
    <CashForm496
      title="Consumo interno — baixar o carrinho do estoque"
      extraWide
      className="goods-dialog consumption-form"
      busy={create.busy}
      onClose={onClose}
      onSubmit={values =>
        create({
          ...subjectRequest(subject),
          notes: textOf(values.get('notes')),
          consumptionAt: textOf(values.get('consumptionAt')),
          adminPin: digitsIn(values, 'adminPin'),
          items: cartGoods(cart),
        })
      }
      submit={{
        children: 'Registrar e baixar estoque',
        shortcut: 'Enter',
        busy: create.busy && 'Registrando...',
        disabled: !cart.length,
      }}
      entry={
        <>
          <div className="roll">
            <ol>
              {cart.map(line => (
                <li key={line.line_key} className="line">
                  <b>{formatQuantity3(line.quantity)} ×</b>
                  <span>{soldAs(line)}</span>
                  <b>{moneyText(lineTotal(line.price, line.quantity))}</b>
                </li>
              ))}
            </ol>
          </div>
          <p className="sums quiet">
            {cart.length} produto(s) do carrinho • {formatQuantity3(units)} unidade(s)
          </p>
          <ConsumptionPin
            label="PIN do administrador ou gerente"
            placeholder="Confirme a autorização"
            refusal={create.error}
          />
        </>
      }
    >
      <Head
        above="CONSUMO INTERNO COM RASTREIO"
        title="Quem consumiu estes produtos?"
        below="O PIN administrativo confirma a baixa, o horário e o responsável no relatório."
      />
      <SubjectFields
        value={subject}
        onChange={setSubject}
        next='[name="adminPin"]'
        words={{
          employees: 'Funcionário / Admin',
          employee: 'Funcionário ou administrador',
          other: 'Nome de quem consumiu',
        }}
      />
      <WhenAndWhy placeholder="Ex.: intervalo, demonstração ou cortesia" />
    </CashForm496>
  )
}

/** A closed box and a packet are named: they take more out of the stock than one. */
const soldAs = ({ name, variant_name, fraction_preset_label, fraction_mode, unit }: CartLine) =>
  [name, textOf(variant_name), textOf(fraction_preset_label), fraction_mode === 'package' && unit]
    .filter(Boolean)
    .join(' • ')

/** Most often it is one of the few who work here: the first of them stands there until somebody chooses. */
function useFirstEmployee(subject: Subject, choose: (subject: Subject) => void): void {
  const { data } = useRequest('operations:lookup', { kind: 'employee' })
  const latest = useRef({ subject, choose })
  latest.current = { subject, choose }
  useEffect(() => {
    const [record] = data?.rows ?? []
    const { subject, choose } = latest.current
    if (record && subject === nobody) choose({ ...nobody, record })
  }, [data])
}
