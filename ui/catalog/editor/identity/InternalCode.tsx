/*
 * Lets the user type a product's internal code or ask the main process to generate one in the
 * chosen length. The length is a preference kept in localStorage, apart from the product. A
 * generated code goes into the sku field through edit, so it is stored when the product is saved.
 * While a stored product has no code, its id is shown as the one in use.
 */
import { useRef, useState } from 'react'
import { textOf } from '../../../../common/fields'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { Button } from '../../../shell/kit/buttons/Button'
import { notify } from '../../../shell/kit/notices/notify'
import { RecordField, TextField } from '../../../shell/kit/record/fields'
import { useEditor } from '../editor'
import { productIdOf } from '../product'

const key = 'quorvo:product-code-pattern'
type Pattern = 'simple' | 'padded4'

// Kept as the bare word, as other versions of the page read it.
function storedPattern(): Pattern {
  try {
    // Anything but 'padded4', including a missing entry, counts as 'simple'.
    return localStorage.getItem(key) === 'padded4' ? 'padded4' : 'simple'
  } catch {
    // Access to localStorage can throw, for instance when storage is blocked; the field then works
    // with the default length.
    return 'simple'
  }
}

/** The shop's own code of a product, typed or reserved for it. */
export function InternalCode() {
  const { product, edit } = useEditor()
  const [pattern, setPattern] = useState(storedPattern)
  const [busy, setBusy] = useState(false)
  const latest = useRef(product)
  // Renewed with each render, so that generate can see after its wait which product the editor
  // holds. Its own `product` stays the one from the render in which the button was clicked.
  latest.current = product

  async function generate() {
    setBusy(true)
    try {
      const answer = await rendererApi.invoke('products:generate-internal-code', {
        pattern,
        currentCode: product.sku,
        barcode: product.barcode,
      })
      const code = textOf(answer.code)
      // An answer without a code takes the same way as a failed call: the catch below shows the
      // message and the sku stays as it was.
      if (!code) throw new Error('Não foi possível gerar o código interno.')
      // Another product may stand in the editor by now.
      if (productIdOf(latest.current) === productIdOf(product)) {
        edit({ sku: code })
        notify(`Código ${code} reservado para este produto.`)
      }
    } catch (failure) {
      notify(errorMessage(failure, 'Não foi possível gerar o código interno.'), 'error')
    }
    // Reached after success and failure alike, because the catch does not throw again. Without it
    // the button and the select would stay busy.
    setBusy(false)
  }

  return (
    <>
      {productIdOf(product) > 0 && !textOf(product.sku) && (
        <RecordField
          name="id"
          label="Código automático atual"
          hint="Este é o código mostrado na lista e usado no caixa. Ao definir um código interno abaixo, ele substitui este número na busca."
        >
          <input className="input" readOnly value={String(product.id)} />
        </RecordField>
      )}
      <div className="internal-code">
        <TextField
          name="sku"
          data-codes
          label="Código interno / SKU"
          hint="Opcional. Use um código exclusivo. Ao alterar, a busca no caixa passa a usar o novo código."
          placeholder="Ex.: 1"
          clean={typed => typed.trimStart()}
        />
        <select
          className="input"
          aria-label="Tamanho do código interno"
          disabled={busy}
          value={pattern}
          onChange={event => {
            const chosen = event.target.value as Pattern
            // Set before the attempt to store it, so the choice holds for this visit even if
            // localStorage refuses the write.
            setPattern(chosen)
            try {
              localStorage.setItem(key, chosen)
            } catch {}
          }}
        >
          <option value="simple">3 números</option>
          <option value="padded4">4 números</option>
        </select>
        <Button
          busy={busy && 'Gerando...'}
          title="Gerar um código interno exclusivo. A alteração só é salva ao salvar o produto."
          onClick={generate}
        >
          Gerar código
        </Button>
      </div>
    </>
  )
}
