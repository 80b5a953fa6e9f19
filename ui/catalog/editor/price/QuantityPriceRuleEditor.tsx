/*
 * Edits one quantity price rule and previews its effect on the normal price. ruleOf reads the rule
 * from the record, with place telling which set of fields is meant, and each change goes through
 * ruleFields to onChange; the caller must store it and pass the new record back. No separate flag
 * switches the rule on: a value above zero is what makes it configured. Only whether the form is
 * unfolded is kept here.
 */
import { useState } from 'react'
import type { Fields } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { Button } from '../../../shell/kit/buttons/Button'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { Tag } from '../../../shell/kit/figures/Tag'
import { previewRule, type QuantityRule, type RulePlace, ruleFields, ruleOf } from './quantity-rule'

/** A lower price from a certain quantity on, of a product, its box or one of its variants. */
export function QuantityPriceRuleEditor({
  record,
  onChange,
  normal,
  title = 'Atacarejo',
  place = 'quantity_price_',
  unit = 'unidade',
}: {
  record: Fields
  onChange(fields: Fields): void
  /** What one costs without the rule. */
  normal: number
  title?: string
  /**
   * Also the prefix of the input names, quantity_price_min for example, so two editors on one
   * screen need different places to keep their names apart.
   */
  place?: RulePlace
  unit?: 'unidade' | 'caixa'
}) {
  const rule = ruleOf(record, place)
  const configured = rule.value > 0
  // Read only when the editor is mounted: an existing rule starts unfolded. Later changes of the
  // value do not touch it, so the form stays open while an amount is erased and typed again.
  const [open, setOpen] = useState(configured)
  const set = (change: Fields) => onChange(ruleFields(record, place, change))
  const amount = rule.discount ? `Desconto por ${unit} (R$)` : `Preço final por ${unit} (R$)`
  // A value of 0 is passed to the money field as null, which leaves it blank with its example
  // showing. Erasing the amount goes the other way: null is stored as 0, and the rule is no longer
  // configured, just as with the remove button. The minimum takes whole numbers from 1 on.
  return (
    <section className="quantity-rule">
      <header className="more">
        <span className="two">
          <span>
            <b>{title}</b> <Tag>Opcional</Tag>
          </span>
          <small className="quiet">
            {configured
              ? 'Regra configurada: aplicada automaticamente ao atingir a quantidade.'
              : 'Adicione somente se este produto tiver preço por quantidade.'}
          </small>
        </span>
        {configured && (
          <Button
            look="ghost"
            aria-label={`Remover ${title}`}
            onClick={() => {
              // Setting the value to 0 is what removes the rule. The form has to be folded
              // separately, because open does not follow the rule.
              set({ value: 0 })
              setOpen(false)
            }}
          >
            Remover regra
          </Button>
        )}
        <Button look="ghost" aria-expanded={open} onClick={() => setOpen(!open)}>
          {open ? 'Recolher' : configured ? 'Editar regra' : 'Adicionar regra'}
        </Button>
      </header>
      {!open && configured && (
        <p className="quiet">
          A partir de {rule.min} {unit}(s) · {rule.discount ? 'Desconto' : 'Preço final'} de {currency(rule.value)} por{' '}
          {unit}.
        </p>
      )}
      {open && (
        <>
          <div className="fields">
            <Field label={`A partir de quantas ${unit}s?`}>
              <NumberInput
                name={`${place}min`}
                // Somebody has just asked for a rule.
                autoFocus={!configured}
                ariaLabel={`${title}: a partir de quantas ${unit}s`}
                decimals={0}
                min={1}
                value={rule.min}
                onValueChange={min => set({ min })}
              />
            </Field>
            <Field label="Como aplicar?">
              <select
                className="input"
                name={`${place}mode`}
                value={rule.discount ? 'discount' : 'fixed'}
                onChange={event => set({ mode: event.target.value })}
              >
                <option value="fixed">Preço final por {unit}</option>
                <option value="discount">Desconto em cada {unit}</option>
              </select>
            </Field>
            <Field label={amount}>
              <MoneyInput
                name={`${place}value`}
                ariaLabel={`${title}: valor em reais`}
                placeholder="Ex.: 0,33"
                value={rule.value || null}
                onValueChange={value => set({ value: value ?? 0 })}
              />
            </Field>
          </div>
          {configured ? (
            <QuantityPricePreview rule={rule} normal={normal} unit={unit} />
          ) : (
            <p className="quiet">Preencha o valor para configurar. Não é necessário marcar “Ativo”.</p>
          )}
          <small className="quiet">
            Salve o produto para aplicar. Para retirar o atacarejo, use “Remover regra” ou apague o valor.
          </small>
        </>
      )}
    </section>
  )
}

/** What a customer pays who takes enough. */
function QuantityPricePreview({
  rule,
  normal,
  unit,
}: {
  rule: QuantityRule
  /**
   * Price of one unit as named by unit, so for a box it has to be the price of the whole box.
   */
  normal: number
  unit: 'unidade' | 'caixa'
}) {
  // The total and the saving are shown for the minimum quantity, not for one piece: 0,50 off a
  // normal 5,00 from 3 on reads as 4,50 each, 13,50 in total and 1,50 saved. When the rule is not
  // valid, a request for a price between zero and the normal one takes the place of these numbers.
  const { final, total, saved, valid } = previewRule(rule, normal)
  // Both possible units form their plural with an s, so 1 gives "1 caixa" and 3 gives "3 caixas".
  const many = `${rule.min} ${rule.min === 1 ? unit : `${unit}s`}`
  const each = unit === 'caixa' ? 'caixa' : 'un.'
  return (
    <div className="notice info">
      <p>
        <b>A partir de {many} deste item</b>
        <br />
        {valid ? (
          <>
            Preço normal / {each}: <s>{currency(normal)}</s> • Preço com desconto / {each}: <b>{currency(final)}</b>
            <br />
            Total de {many}: <b>{currency(total)}</b> • Economia de {currency(saved)} em {many}.
          </>
        ) : (
          `Informe um preço final maior que zero e menor que ${currency(normal)}.`
        )}
        <br />
        <small>
          Aplica em todas as {unit}s deste item ao atingir o mínimo. Ao reduzir a quantidade abaixo dele, o preço normal
          volta automaticamente. Ex.: 0,99 = noventa e nove centavos
          {rule.discount ? ` de desconto em cada ${unit}.` : ' como preço final por apresentação.'}
        </small>
      </p>
    </div>
  )
}
