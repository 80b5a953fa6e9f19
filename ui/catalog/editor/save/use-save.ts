import { useMemo, useState } from 'react'
import { type Fields, numberOf } from '../../../../common/fields'
import type { DecoratedProductRow } from '../../../../main/catalog/decorate'
import { rendererApi } from '../../../shell/client'
import { askedField, errorMessage } from '../../../shell/error-message'
import { notify } from '../../../shell/kit/notices/notify'
import { useSaving } from '../../../shell/kit/record/use-saving'
import type { EditedProduct, EditorMode } from '../product'
import type { TabId } from '../tabs'
import { productChanges } from './changes'
import type { Refusal } from './refusal'
import { productRefusal } from './refusals'
import { savePartDetails, typedDetails } from './spare-part'

const lotHasItsOwnDate =
  'A validade padrão foi salva. O lote com estoque tem uma data própria: edite-o no aviso de vencimento para atualizar o alerta.'

/** `left` is what was typed and could not be stored with it. */
export type OnSaved = (product: DecoratedProductRow, left?: Fields) => Promise<void>

/** Saves the product on the table. What is refused stays there, with the place where it is put right. */
export function useSave(product: EditedProduct, mode: EditorMode, onSaved: OnSaved) {
  const { busy, refusal: refused, setRefusal, run } = useSaving<TabId>()
  const [mending, setMending] = useState(false)
  // What the form itself refuses goes as soon as it is put right.
  const refusal = useMemo(() => (mending ? productRefusal(product, mode) : refused), [mending, product, mode, refused])

  async function save(loaded: EditedProduct, edited: EditedProduct): Promise<Refusal | undefined> {
    const wrong = productRefusal(edited, mode)
    setMending(!!wrong)
    setRefusal(wrong)
    return wrong ?? run(() => store(loaded, edited), refusalOf)
  }

  async function store(loaded: EditedProduct, edited: EditedProduct): Promise<undefined> {
    const { id, data, variantIds } = productChanges(loaded, edited, mode)
    const answer = await rendererApi.invoke('products:save', {
      id,
      data: { ...data, ensure_category: true },
      variantIds,
    })
    const { about, left } = mode.autoparts ? await partDetails(answer.id, loaded, edited) : {}
    notify(answer.created ? 'Produto criado com sucesso.' : 'Produto atualizado com sucesso.')
    if (id && numberOf(loaded.next_batch_quantity) > 0 && 'expiration_date' in data) notify(lotHasItsOwnDate, 'warning')
    if (about) notify(about, 'warning')
    const shown = onSaved(answer.product, left)
    // Until it stands there as it is stored, another press would store it as a second one.
    if (left) await shown
  }

  function forget() {
    setMending(false)
    setRefusal(undefined)
  }

  return { busy, refusal, save, forget }
}

/** Where one puts right what only the whole catalog can tell: the form's own checks have passed by then. */
const places: Record<string, Omit<Refusal, 'message'>> = {
  name: { tab: 'main', field: 'name' },
  codes: { tab: 'main' },
  category: { tab: 'main', field: 'category' },
  stock: { tab: 'stock' },
  variants: { tab: 'stock' },
}

const refusalOf = (failure: unknown): Refusal => ({
  message: errorMessage(failure, 'Não foi possível salvar o produto.'),
  ...places[askedField(failure)],
})

/** The part itself is stored by now: what fails here is told, and undoes nothing. */
async function partDetails(
  id: number,
  loaded: EditedProduct,
  edited: EditedProduct,
): Promise<{ about?: string; left?: Fields }> {
  try {
    return { about: await savePartDetails(id, loaded, edited) }
  } catch (failure) {
    const message = errorMessage(failure, 'Os dados complementares de autopeças ficaram pendentes.')
    return {
      about: `Produto salvo. Revise os dados complementares de autopeças: ${message}`,
      left: typedDetails(loaded, edited),
    }
  }
}
