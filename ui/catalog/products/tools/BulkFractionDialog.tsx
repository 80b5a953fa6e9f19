import { useState } from 'react'
import { Dialog, DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { Field } from '../../../shell/kit/fields/Field'
import { NumberInput } from '../../../shell/kit/fields/NumberInput'
import { Head } from '../../../shell/kit/figures/Head'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'
import { firePageEvent } from '../../../shell/page-events'
import { useAction } from '../../../shell/request'
import { contentUnits, packageNames } from '../../editor/price/box-choices'

/** Sells the marked products by the package and loose, or by the unit alone. */
export function BulkFractionDialog({
  enable,
  ids,
  onClose,
  onSaved,
}: {
  enable: boolean
  ids: readonly number[]
  onClose(): void
  onSaved(): Promise<unknown>
}) {
  const [content, setContent] = useState({
    packageQuantity: 10,
    packageUnit: 'UN',
    salePackageUnit: 'CX',
  })
  const set = (change: Partial<typeof content>) => setContent({ ...content, ...change })
  const save = useAction('products:bulk-fraction', async ({ count, skipped, ids }) => {
    const words = enable
      ? `${count} produto(s) preparado(s) para caixa e avulso.`
      : `${count} produto(s) mantido(s) somente na unidade normal.`
    const left = ` ${skipped} produto(s) incompatível(is) foram preservados sem alteração.`
    notify(skipped ? words + left : words, skipped ? 'warning' : 'success')
    await onSaved()
    const action = enable ? 'fraction-enable' : 'fraction-disable'
    firePageEvent('quorvo:products-changed', { ids, action, source: 'products-bulk-fraction' })
  })
  return (
    <Dialog
      title={enable ? 'Ativar caixa + avulso' : 'Desativar venda fracionada'}
      busy={save.busy}
      onClose={onClose}
      onSubmit={() => save({ ids, enabled: enable, ...(enable && content) })}
      actions={
        <DialogActions busy={save.busy} onCancel={onClose}>
          {enable ? `Ativar em ${ids.length} produto(s)` : `Deixar ${ids.length} produto(s) somente em unidade`}
        </DialogActions>
      }
    >
      <Notice of={save} />
      <p>
        <b>{ids.length} produto(s) selecionado(s)</b>
      </p>
      <p>
        {enable
          ? 'Defina uma conversão única para os selecionados. O estoque atual será preservado na unidade base. Produtos com grade, combo, peso, metro ou serviço não serão alterados.'
          : 'A pergunta caixa/avulso deixará de aparecer. Os preços, códigos e a configuração anterior ficam guardados caso você reative depois.'}
      </p>
      {enable && (
        <div className="fields">
          <Head
            title="Conversão da embalagem"
            below="Exemplo: 1 CX = 10 UN. Produto vendido somente em UN deve ficar desativado."
          />
          <Field label="Conteúdo por embalagem" hint="Qualquer valor maior que zero">
            <NumberInput
              ariaLabel="Conteúdo por embalagem"
              value={content.packageQuantity}
              min={0.001}
              onValueChange={packageQuantity => set({ packageQuantity })}
            />
          </Field>
          <Field label="Unidade do conteúdo">
            <select
              className="input"
              value={content.packageUnit}
              onChange={event => set({ packageUnit: event.target.value })}
            >
              {contentUnits.map(([code, label]) => (
                <option key={code} value={code}>
                  {label}
                </option>
              ))}
            </select>
          </Field>
          <Field label="Nome da embalagem">
            <select
              className="input"
              value={content.salePackageUnit}
              onChange={event => set({ salePackageUnit: event.target.value })}
            >
              {packageNames
                .filter(([code]) => code !== 'UN')
                .map(([code, label]) => (
                  <option key={code} value={code}>
                    {label}
                  </option>
                ))}
            </select>
          </Field>
        </div>
      )}
    </Dialog>
  )
}
