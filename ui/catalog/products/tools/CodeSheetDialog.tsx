import { useState } from 'react'
import { rendererApi } from '../../../shell/client'
import { errorMessage } from '../../../shell/error-message'
import { Button } from '../../../shell/kit/buttons/Button'
import { Switch } from '../../../shell/kit/choices/Switch'
import { Dialog } from '../../../shell/kit/dialogs/Dialog'
import { Field } from '../../../shell/kit/fields/Field'
import { Head } from '../../../shell/kit/figures/Head'
import { Notice } from '../../../shell/kit/notices/Notice'
import { notify } from '../../../shell/kit/notices/notify'

export type CodeSheetChoices = {
  category: string
  codeType: 'internal' | 'barcode' | 'both'
  showPhoto: boolean
  showPrice: boolean
  selectedOnly: boolean
}

export const firstCodeSheet: CodeSheetChoices = {
  category: '',
  codeType: 'internal',
  showPhoto: true,
  showPrice: true,
  selectedOnly: false,
}

/** The list of codes for the wall beside the till. Its choices outlive the dialog. */
export function CodeSheetDialog({
  choices,
  onChange,
  selected,
  categories,
  onClose,
}: {
  choices: CodeSheetChoices
  onChange(choices: CodeSheetChoices): void
  selected: readonly number[]
  categories: readonly string[]
  onClose(): void
}) {
  const [busy, setBusy] = useState<'pdf' | 'print' | ''>('')
  const [error, setError] = useState('')
  const set = (change: Partial<CodeSheetChoices>) => onChange({ ...choices, ...change })
  const { selectedOnly, ...options } = choices
  const onlySelected = selectedOnly && selected.length > 0

  async function output(mode: 'pdf' | 'print') {
    setBusy(mode)
    setError('')
    try {
      const ids = onlySelected ? selected : []
      const answer = await rendererApi.invoke('products:code-sheet', { ...options, ids, mode })
      if (!('canceled' in answer && answer.canceled)) {
        notify(
          mode === 'print' ? 'Lista de códigos enviada para impressão.' : 'PDF da lista de códigos salvo com sucesso.',
        )
        return onClose()
      }
    } catch (failure) {
      setError(errorMessage(failure, 'Não foi possível gerar a lista de códigos.'))
    }
    setBusy('')
  }

  return (
    <Dialog
      title="Lista A4 de produtos e códigos"
      wide
      busy={!!busy}
      onClose={onClose}
      actions={
        <>
          <Button onClick={onClose} disabled={!!busy}>
            Cancelar
          </Button>
          <Button busy={busy === 'pdf' && 'Gerando...'} disabled={!!busy} onClick={() => output('pdf')}>
            Salvar PDF
          </Button>
          <Button
            look="primary"
            busy={busy === 'print' && 'Abrindo...'}
            disabled={!!busy}
            onClick={() => output('print')}
          >
            Imprimir lista
          </Button>
        </>
      }
    >
      <Head
        title="Foto, nome, código e categoria prontos para imprimir"
        below="A folha A4 separa os produtos por categoria e também pode mostrar preço e código de barras."
      />
      <Notice type="error">{error}</Notice>
      <div className="fields">
        <Field label="Categoria">
          <select className="input" value={choices.category} onChange={event => set({ category: event.target.value })}>
            <option value="">Todas as categorias</option>
            {categories.map(name => (
              <option key={name}>{name}</option>
            ))}
          </select>
        </Field>
        <Field label="Código principal">
          <select
            className="input"
            value={choices.codeType}
            onChange={event => set({ codeType: event.target.value as CodeSheetChoices['codeType'] })}
          >
            <option value="internal">Código interno</option>
            <option value="barcode">Código de barras</option>
            <option value="both">Interno + barras</option>
          </select>
        </Field>
        <Toggle
          title="Mostrar foto"
          text="Usa a imagem cadastrada no produto"
          on={choices.showPhoto}
          onChange={showPhoto => set({ showPhoto })}
        />
        <Toggle
          title="Mostrar preço"
          text="Omitir deixa a lista só para conferência"
          on={choices.showPrice}
          onChange={showPrice => set({ showPrice })}
        />
        <Toggle
          title="Somente selecionados"
          text={selected.length ? `${selected.length} produto(s) marcado(s)` : 'Marque produtos na lista para usar'}
          on={onlySelected}
          disabled={!selected.length}
          onChange={selectedOnly => set({ selectedOnly })}
        />
      </div>
    </Dialog>
  )
}

function Toggle({
  title,
  text,
  on,
  disabled,
  onChange,
}: {
  title: string
  text: string
  on: boolean
  disabled?: boolean
  onChange(on: boolean): void
}) {
  return (
    <Switch checked={on} disabled={disabled} onChange={onChange}>
      <span className="two">
        {title}
        <small className="quiet">{text}</small>
      </span>
    </Switch>
  )
}
