/*
 * Edits a product's expiry, lot and availability settings through the shared editor context. Most
 * fields are bound by name alone; a few pass their own value or handler where fields depend on
 * each other or have a fallback. A remark about the next lot is shown only when that lot has
 * stock.
 */
import { numberOf, textOf } from '../../../common/fields'
import { Head } from '../../shell/kit/figures/Head'
import { NumberField, SwitchField, TextAreaField, TextField } from '../../shell/kit/record/fields'
import { formatDate } from '../../shell/words/dates'
import { useEditor } from './editor'

/** How long it keeps, and whether the till sells it. */
export function ControlTab() {
  const { product, edit } = useEditor()
  // A lot counts only with a quantity above 0, so a used-up one brings up no remark.
  const lot = numberOf(product.next_batch_quantity) > 0
  const lotDate = product.next_batch_expiration_date
  // Turning lot control on also turns expiry tracking on, but turning it off leaves tracking as it
  // is. The shelf life falls back to `shelf_life_days` only when the default is null or undefined,
  // so a stored 0 stays 0. The product shows as active unless `active` is exactly 0, which
  // includes a record where it is missing.
  return (
    <>
      <div className="fields">
        <Head title="Validade e lotes" below="Ative somente para produtos que precisam de controle de vencimento." />
        <SwitchField name="expiry_tracking" title="Controlar validade" text="Gera alertas antes do vencimento." />
        <SwitchField
          name="lot_control"
          title="Controlar por lotes"
          text="Mantém quantidades e datas separadas."
          onValue={on => edit(on ? { lot_control: 1, expiry_tracking: 1 } : { lot_control: 0 })}
        />
        <TextField name="expiration_date" label="Validade padrão para produto sem lote" type="date" />
        <NumberField
          name="default_shelf_life_days"
          label="Validade após entrada (dias)"
          decimals={0}
          value={numberOf(product.default_shelf_life_days ?? product.shelf_life_days)}
        />
      </div>
      {lot && (
        <p className="remark">
          <b>Lote com estoque: {textOf(product.next_lot_code) || 'sem código'}</b>{' '}
          {lotDate ? `A validade deste lote é ${formatDate(lotDate)}.` : 'Este lote ainda não tem validade informada.'}{' '}
          Alterar a validade padrão acima não muda lotes já recebidos. Para corrigir o aviso, clique nele na lista de
          produtos e edite a data do lote.
        </p>
      )}
      <div className="fields">
        <Head title="Disponibilidade no PDV" below="Arquivar esconde o produto sem apagar o histórico." />
        <SwitchField
          name="active"
          title="Produto ativo"
          text="Disponível para pesquisa e venda."
          on={product.active !== 0}
        />
        <SwitchField name="favorite" title="Favorito no caixa" text="Facilita o acesso aos itens mais vendidos." />
        <TextAreaField name="notes" label="Observações" rows={5} placeholder="Informações internas para sua equipe." />
      </div>
    </>
  )
}
