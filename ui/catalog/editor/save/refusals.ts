/*
 * Gathers the reasons why a product cannot be saved and hands out the first. Its own checks stand
 * around a run of preparedProduct, which is called for its refusals while its draft is dropped.
 * The order of the checks is therefore the order in which the operator meets the problems.
 */
import { isSet, listOf, numberOf, textOf } from '../../../../common/fields'
import type { EditedProduct, EditorMode } from '../product'
import { fashionVariantProblem } from '../variants/validate'
import { withShownPrice } from './changes'
import { preparedProduct } from './prepare'
import type { Refusal } from './refusal'

/** The first thing to put right before the product can be saved; undefined when it is sound. */
export function productRefusal(product: EditedProduct, mode: EditorMode): Refusal | undefined {
  const refusals: Refusal[] = []
  const refuse = (refusal: Refusal) => refusals.push(refusal)
  const variants = listOf(product.variants)
  if (mode.fashion && !mode.autoparts) {
    const problem = fashionVariantProblem(variants)
    if (problem) refuse({ ...problem, tab: 'stock' })
  }
  if (numberOf(product.cost) < 0) refuse({ message: 'Informe um custo válido.', tab: 'stock', field: 'cost' })
  // The shown price is filled in first, so a product without a price passes when its field
  // suggests one.
  preparedProduct(withShownPrice(product), mode, refuse)
  const category = textOf(product.category)
  if (category.length === 1)
    refuse({ message: 'A categoria deve ter entre 2 e 100 caracteres.', tab: 'main', field: 'category' })
  const surcharge = numberOf(product.pos_surcharge_percent)
  // Written as a negated range so that a value that is no number is refused too.
  if (isSet(product.pos_surcharge_enabled) && !(surcharge >= 0.01 && surcharge <= 1000))
    refuse({
      message: 'Informe no acréscimo automático uma porcentagem de 0,01 a 1000.',
      tab: 'stock',
      field: 'pos_surcharge_percent',
    })
  const unnamed = variants.findIndex(variant => !textOf(variant.name))
  // Boxes and combos are exempt from this check. The position in the message counts from 1.
  if (unnamed >= 0 && !isSet(product.fraction_sale_enabled) && !isSet(product.recipe_enabled))
    refuse({
      message: `Informe o nome da variação ${unnamed + 1}.`,
      tab: 'stock',
      field: `variant_name_${unnamed + 1}`,
    })
  return refusals[0]
}
