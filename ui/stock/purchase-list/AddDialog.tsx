import { type ReactNode, useState } from 'react'
import { idOf } from '../../../common/fields'
import type { PurchaseListData } from '../../../main/stock/purchase-list/types'
import { rendererApi } from '../../shell/client'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { type LookupRecord, RecordLookupField } from '../../shell/kit/fields/RecordLookupField'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useRequest } from '../../shell/request'
import { useRun } from '../../shell/use-run'
import { SupplierField } from '../suppliers/SupplierField'
import { SizeField } from './SizeField'

const anyUnit = 'unidade do produto'

/** Puts a product on the shop's own list. */
export function AddDialog({ onClose, onDone }: { onClose(): void; onDone(list: PurchaseListData): void }) {
  const [product, choose] = useState<LookupRecord | null>(null)
  const [quantity, setQuantity] = useState(1)
  const { busy, run, failure } = useRun()
  const amount = (unit: string) => (
    <Field label={`Quantidade (${unit})`}>
      <NumberInput
        ariaLabel={`Quantidade (${unit})`}
        required
        step={1}
        decimals={6}
        value={quantity}
        onValueChange={setQuantity}
      />
    </Field>
  )

  function add(values: FormData) {
    if (!product) return notify('Pesquise e selecione um produto.', 'error')
    run('add', async () => {
      const text = (name: string) => String(values.get(name) ?? '')
      onDone(
        await rendererApi.invoke('purchase-list:add', {
          productId: idOf(product.id),
          variantId: idOf(values.get('size')),
          quantity,
          supplierId: text('supplier'),
          note: text('note'),
        }),
      )
      notify('Produto adicionado à lista')
    })
  }

  return (
    <Dialog
      title="Adicionar à lista de compras"
      wide
      busy={!!busy}
      onClose={onClose}
      onSubmit={add}
      actions={
        <DialogActions busy={busy && 'Adicionando...'} onCancel={onClose}>
          Adicionar
        </DialogActions>
      }
    >
      <Notice of={{ error: failure.message }} />
      <fieldset className="fields" disabled={!!busy}>
        <Field label="Produto" full>
          <RecordLookupField label="Produto" value={product} onChange={choose} required />
        </Field>
        {product ? (
          <Goods key={product.id} productId={idOf(product.id)}>
            {amount}
          </Goods>
        ) : (
          amount(anyUnit)
        )}
        <SupplierField name="supplier" emptyLabel="Do cadastro do produto" />
        <Field label="Observação" full>
          <input className="input" name="note" maxLength={500} autoComplete="off" />
        </Field>
      </fieldset>
    </Dialog>
  )
}

/** How much of it, in its own unit, and of which size. */
function Goods({ productId, children }: { productId: number; children(unit: string): ReactNode }) {
  const { data: options, error } = useRequest('purchase-list:options', { productId })
  return (
    <>
      <Notice of={{ error }} />
      {!!options?.variants.length && (
        <SizeField name="size" label="Tamanho / cor" variants={options.variants} unit={options.unit} />
      )}
      {children(options?.unit ?? anyUnit)}
      {options?.sharedStock && (
        <p className="quiet">Estoque compartilhado: compre e receba na unidade-base {options.unit}.</p>
      )}
    </>
  )
}
