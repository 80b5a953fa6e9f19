/*
 * Registers a return that moves stock but no money, either from a customer or as an internal error
 * or loss. What steers the layout or comes from a lookup is kept in state; the sale number,
 * reason, size, notes and PIN are read from the form at submit. submit checks the state first,
 * then sends one return with a single item to 'returns:create'. Success leaves through onDone, and
 * a refusal or an error is shown at the foot of the dialog.
 */
import { useState } from 'react'
import { idOf, isSet, listOf, textOf } from '../../../common/fields'
import type { GoodsDestination, ReturnReason } from '../../../common/selling/returns'
import { goodsLookup } from '../../catalog/goods-lookup'
import { Segmented } from '../../shell/kit/choices/Segmented'
import { Dialog, DialogActions } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { leadThroughForm } from '../../shell/kit/fields/next-field'
import { type LookupRecord, RecordLookupField } from '../../shell/kit/fields/RecordLookupField'
import { Notice } from '../../shell/kit/notices/Notice'
import { useAction } from '../../shell/request'
import { formatQuantity3 } from '../../shell/words/formats'
import { newLocalId } from '../local-id'
import { reasons } from '../reasons'
import type { ReturnsLink } from '../use-returns-link'
import { AuthorizationPin } from './AuthorizationPin'
import { DestinationChoice } from './DestinationChoice'
import { ReturningCustomer } from './ReturningCustomer'
import type { ReturnsDialogProps } from './types'

/**
 * An id of 0 means nothing is linked and gives null, so the customer check in submit still
 * applies. Otherwise the record holds the id alone, without a name.
 */
const linked = (id: number): LookupRecord | null => (id ? { id } : null)

/** Goods come back without money, or leave the shop's own shelf. */
export function StockReturnDialog({
  link,
  manages,
  onClose,
  onDone,
}: ReturnsDialogProps & { link: ReturnsLink; manages: boolean }) {
  const [origin, setOrigin] = useState<'customer' | 'internal'>('customer')
  // The link is read on the first render only. If it changes while the dialog is open, the
  // customer picked here stays.
  const [customer, setCustomer] = useState(() => linked(link.customerId))
  const [product, setProduct] = useState<LookupRecord | null>(null)
  const [quantity, setQuantity] = useState(1)
  const [destination, setDestination] = useState<GoodsDestination>('restock')
  const [missing, setMissing] = useState('')
  // The function itself is handed to useState, so it runs once per opening. A second try after an
  // error therefore carries the same localUuid as the first, while a newly opened dialog gets
  // another.
  const [localUuid] = useState(newLocalId)
  const create = useAction('returns:create', ({ return: { return_number } }) =>
    onDone(`${return_number || 'Devolução'} registrada. Reembolso e devolução fiscal continuam separados.`),
  )
  const internal = origin === 'internal'
  // A product record may come without variants, hence the 'in' check. Inactive sizes are dropped,
  // and when none are left the size field is not rendered at all. That field is keyed by the
  // product id, so changing the product mounts it afresh and no size of the former product stays
  // selected.
  const variants = listOf(product && 'variants' in product && product.variants).filter(size => isSet(size.active))

  // Mixes two sources: customer, product, quantity and destination come from state, the rest from
  // the form. Renaming a field there means renaming it here, since values.get finds it by name
  // only.
  function submit(values: FormData) {
    // The first failing check gives the message. A customer return without a customer stops at the
    // first one, whatever the product is. An internal one skips it, so a picked product with
    // quantity 0 gets the second message.
    const refusal =
      !internal && !customer
        ? 'Selecione o cliente que está devolvendo o produto.'
        : !product || quantity <= 0
          ? 'Selecione o produto e informe a quantidade.'
          : ''
    // Set even when empty: the notice shows this text before create.error, so an old refusal left
    // standing would hide the answer to the new request.
    setMissing(refusal)
    if (refusal) return
    // Used twice below, for the return and for its item. The origin is likewise repeated in
    // returnType and in both inventoryOrigin fields, so these have to change together.
    const reasonCode = textOf(values.get('reasonCode')) as ReturnReason
    create({
      localUuid,
      returnType: origin,
      inventoryOrigin: origin,
      customerId: (!internal && idOf(customer?.id)) || null,
      saleId: idOf(values.get('saleId')) || null,
      reasonCode,
      notes: textOf(values.get('notes')),
      pin: textOf(values.get('pin')),
      items: [
        {
          productId: idOf(product?.id),
          variantId: idOf(values.get('variantId')) || null,
          quantity,
          destination,
          inventoryOrigin: origin,
          reasonCode,
        },
      ],
    })
  }

  // The PIN field is rendered for internal goods, for any destination other than 'restock', and
  // for users without manages. Somebody who manages and restocks a customer's goods does not see
  // it, and the form then has no pin entry.
  return (
    <Dialog
      title="Ajuste de estoque sem crédito"
      extraWide
      className="stock-return"
      busy={create.busy}
      onClose={onClose}
      // Why and where to stand behind the quantity: nothing goes back on the shelf before they were seen.
      onKeyDown={leadThroughForm}
      onSubmit={submit}
      initialFocus='[role="combobox"]:not([readonly])'
      actions={
        <>
          <p className="start quiet">
            <b>Sem efeito financeiro ou fiscal automático</b>
            <br />O registro movimenta somente estoque, perdas, quarentena e auditoria.
          </p>
          <DialogActions busy={create.busy && 'Registrando...'} onCancel={onClose}>
            Registrar devolução
          </DialogActions>
        </>
      }
    >
      <Segmented
        label="Origem"
        value={origin}
        choices={[
          { value: 'customer', label: 'Cliente devolveu' },
          { value: 'internal', label: 'Erro / perda interna' },
        ]}
        onChange={next => {
          setOrigin(next)
          // An internal entry has no customer. Going back to 'customer' starts with an empty
          // field; the linked customer is not filled in again.
          if (next === 'internal') setCustomer(null)
        }}
      />
      <div className="fields">
        {!internal && (
          <Field label="Cliente">
            <ReturningCustomer value={customer} onChange={setCustomer} />
          </Field>
        )}
        <Field label="Venda vinculada (opcional)">
          <input
            className="input"
            name="saleId"
            inputMode="numeric"
            pattern="[0-9]*"
            autoComplete="off"
            placeholder="Número interno da venda"
            defaultValue={link.saleId || ''}
          />
        </Field>
        <Field label="Produto" full>
          <RecordLookupField
            of={goodsLookup}
            label="Produto da devolução"
            required
            value={product}
            onChange={setProduct}
          />
        </Field>
        {variants.length > 0 && (
          <Field label="Variação do produto" full>
            <select className="input" name="variantId" required key={product?.id} defaultValue="">
              <option value="">Selecione a variação recebida</option>
              {variants.map(size => (
                <option key={idOf(size.id)} value={idOf(size.id)}>
                  {textOf(size.name)} • estoque {formatQuantity3(size.stock)}
                </option>
              ))}
            </select>
          </Field>
        )}
        <Field label="Quantidade">
          <NumberInput ariaLabel="Quantidade" step={1} value={quantity} onValueChange={setQuantity} />
        </Field>
        <Field label="Motivo">
          <select className="input" name="reasonCode" defaultValue="defective">
            {reasons.map(([code, label]) => (
              <option key={code} value={code}>
                {label}
              </option>
            ))}
          </select>
        </Field>
      </div>
      <DestinationChoice internal={internal} value={destination} onChange={setDestination} />
      <div className="fields">
        <Field label="Detalhes" full>
          <textarea
            className="input"
            name="notes"
            rows={3}
            maxLength={1000}
            placeholder="Descreva o defeito, validade, erro ou estado do produto."
          />
        </Field>
        {(internal || destination !== 'restock' || !manages) && (
          <AuthorizationPin label="PIN com permissão para perdas/quarentena" refusal={create.asks && create.error} />
        )}
      </div>
      <Notice type="error">{missing || create.error}</Notice>
    </Dialog>
  )
}
