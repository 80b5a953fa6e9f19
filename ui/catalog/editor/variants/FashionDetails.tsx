import { idOf, numberOf } from '../../../../common/fields'
import { currency } from '../../../../common/money'
import { parseProductAttributes } from '../../../../common/pricing/fractions'
import { Button } from '../../../shell/kit/buttons/Button'
import { Switch } from '../../../shell/kit/choices/Switch'
import { Field } from '../../../shell/kit/fields/Field'
import { MoneyInput } from '../../../shell/kit/fields/MoneyInput'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import type { ChangeVariant } from './use-variants'
import { VariantDetails } from './VariantDetails'
import { type EditedVariant, isActive, keyOf } from './variants'

/** What a garment's size has besides its line in the table. */
export function FashionDetails({
  variant,
  fractions,
  repeatedSku,
  busy,
  change,
  onPhoto,
  onCopy,
  onRemove,
}: {
  variant: EditedVariant
  fractions: boolean
  /** Who has its internal code already. */
  repeatedSku: string | undefined
  busy: boolean
  change: ChangeVariant
  onPhoto(): void
  onCopy(): void
  onRemove(): void
}) {
  const key = keyOf(variant)
  const stored = idOf(variant.id) > 0
  const credit = numberOf(parseProductAttributes(variant).credit_price)
  return (
    <VariantDetails
      variant={variant}
      busy={busy}
      words={{
        rule: 'Preço por quantidade',
        ofProduct: 'Usar regra da peça',
        own: 'Configurar nesta variação',
        title: 'Preço à vista por quantidade',
      }}
      onChange={changed => change(key, () => changed)}
      onPhoto={onPhoto}
    >
      <Field label="Código interno / SKU opcional" error={repeatedSku && `Repetido na ${repeatedSku}`}>
        <input
          className="input"
          data-codes
          placeholder="Automático se os dois estiverem vazios"
          value={String(variant.sku ?? '')}
          onChange={event => change(key, variant => ({ ...variant, sku: event.target.value }))}
        />
      </Field>
      <Field label="Custo" hint={`Lucro bruto à vista: ${currency(numberOf(variant.price) - numberOf(variant.cost))}`}>
        <MoneyInput
          ariaLabel="Custo"
          value={numberOf(variant.cost)}
          onValueChange={cost => change(key, variant => ({ ...variant, cost: cost ?? 0 }))}
        />
      </Field>
      <Field label="Estoque mínimo">
        <NumberInput
          ariaLabel="Estoque mínimo"
          decimals={fractions ? 3 : 0}
          value={numberOf(variant.min_stock)}
          onValueChange={min_stock => change(key, variant => ({ ...variant, min_stock }))}
        />
      </Field>
      <Switch checked={isActive(variant)} onChange={on => change(key, variant => ({ ...variant, active: on ? 1 : 0 }))}>
        Ativa
      </Switch>
      <small className="quiet">
        {credit > 0
          ? 'Fiado e carnê usam o preço a prazo, sem somar juros novamente.'
          : 'Sem preço a prazo: mantém o preço de venda habitual.'}
      </small>
      <Button look="ghost" onClick={onCopy}>
        Duplicar ficha
      </Button>
      <Button look="ghost" onClick={() => (stored ? change(key, variant => ({ ...variant, active: 0 })) : onRemove())}>
        {stored ? 'Desativar' : 'Remover'}
      </Button>
    </VariantDetails>
  )
}
