/*
 * Asks for a name and a quantity and has that many tables made in one request. The form's submit
 * runs create, whose busy state locks the buttons and whose failure is shown below the fields.
 * What happens after success, closing included, is left to onCreated.
 */
import { useState } from 'react'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { leadThroughForm } from '../../shell/kit/fields/next-field'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'

type Props = {
  /** The room is still empty. */
  first: boolean
  /**
   * Goes with the request for the whole batch; the dialog has no field for it.
   */
  capacity: number
  onClose(): void
  /**
   * The way out to entering a single table, closed while a batch is being made.
   */
  onSingle(): void
  onCreated(): void
}

/** Many tables of one kind at once. */
export function BatchDialog({ first, capacity, onClose, onSingle, onCreated }: Props) {
  const { busy, run, failure } = useRun()
  const [name, setName] = useState('Mesa')
  // Only the example beside the quantity uses this, so that it reads "Mesa 1, Mesa 2" even while
  // the name is empty.
  const prefix = name.trim() || 'Mesa'
  const [quantity, setQuantity] = useState(30)
  // The notice and onCreated come after the awaited request, so a refused batch reaches neither
  // and the dialog keeps what was typed.
  const create = () =>
    run('create', async () => {
      const made = await rendererApi.invoke('delivery:tables:create-batch', { quantity, prefix: name, capacity })
      // Tables brought back count like new ones: 28 created and 2 restored are told as 30. Only a
      // sum of exactly 1 takes the singular.
      const many = made.created + made.restored
      notify(many === 1 ? '1 mesa criada.' : `${many} mesas criadas.`)
      onCreated()
    })
  return (
    <Dialog
      wide
      title={first ? 'Vamos preparar suas mesas?' : 'Mais mesas, prontas para atender.'}
      busy={busy !== ''}
      onClose={onClose}
      onSubmit={create}
      onKeyDown={leadThroughForm}
      actions={
        <>
          <Button look="ghost" disabled={busy !== ''} onClick={onSingle}>
            Prefiro cadastrar uma por vez
          </Button>
          <Button type="submit" look="primary" busy={busy !== '' && 'Criando mesas…'}>
            Criar mesas
          </Button>
        </>
      }
    >
      <p className="quiet">
        Defina um nome e a quantidade. A numeração segue a sequência disponível. Cada mesa mantém sua própria conta.
      </p>
      <div className="fields">
        <Field label="Nome das mesas">
          <input
            className="input"
            value={name}
            onChange={event => setName(event.target.value)}
            required
            maxLength={60}
            placeholder="Mesa"
          />
        </Field>
        <Field label="Quantidade" hint={`Exemplo: ${prefix} 1, ${prefix} 2… Até 50 mesas por vez.`}>
          <NumberInput decimals={0} min={1} max={50} value={quantity} onValueChange={setQuantity} />
        </Field>
      </div>
      <Notice type="error">{failure.message}</Notice>
    </Dialog>
  )
}
