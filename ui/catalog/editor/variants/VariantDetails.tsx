/*
 * Shows a variant's photo with its buttons, whatever fields the caller puts between, and the
 * choice between the product's quantity price rule and one of its own. It holds no state: each
 * edit goes up as a complete variant, and the caller stores it.
 */
import type { ReactNode } from 'react'
import { isSet, positive, textOf } from '../../../../common/fields'
import { Button } from '../../../shell/kit/buttons/Button'
import { Field } from '../../../shell/kit/fields/Field'
import { ProductPhoto } from '../../products/ProductPhoto'
import { QuantityPriceRuleEditor } from '../price/QuantityPriceRuleEditor'
import type { EditedVariant } from './variants'

/** What one needs of a single variant now and then: its photo, and a price from a quantity on. */
export function VariantDetails({
  variant,
  busy,
  words,
  onChange,
  onPhoto,
  children,
}: {
  variant: EditedVariant
  /** Its photo is being chosen. */
  busy: boolean
  words: { rule: string; ofProduct: string; own: string; title: string }
  /**
   * Gets the whole variant, not just the changed fields. VariantsGrid puts it in place of the
   * stored one, so a field left out here would be lost.
   */
  onChange(variant: EditedVariant): void
  onPhoto(): void
  children?: ReactNode
}) {
  const name = textOf(variant.name) || 'nova variação'
  // The select writes 1 or 0 into this flag. Going back to the product's rule changes the flag
  // alone: the fields of the variant's own rule stay on the record and show again when it is
  // switched back.
  const own = isSet(variant.quantity_price_override)
  return (
    <div className="fields variant-details">
      <div className="portrait">
        <ProductPhoto product={variant} alt={`Foto de ${name}`} />
        <span className="two">
          <Button busy={busy && 'Carregando…'} onClick={onPhoto}>
            {variant.image_path ? 'Trocar foto' : 'Adicionar foto'}
          </Button>
          {variant.image_path ? (
            <Button look="ghost" onClick={() => onChange({ ...variant, image_path: '' })}>
              Remover foto
            </Button>
          ) : (
            <small className="quiet">Sem foto própria, usa a foto da peça.</small>
          )}
        </span>
      </div>
      {children}
      <Field label={words.rule}>
        <select
          className="input"
          value={own ? 'own' : 'product'}
          onChange={event => onChange({ ...variant, quantity_price_override: event.target.value === 'own' ? 1 : 0 })}
        >
          <option value="product">{words.ofProduct}</option>
          <option value="own">{words.own}</option>
        </select>
      </Field>
      {own && (
        <QuantityPriceRuleEditor
          record={variant}
          title={words.title}
          normal={positive(variant.price)}
          onChange={fields => onChange({ ...variant, ...fields })}
        />
      )}
    </div>
  )
}
