import { useRef, useState } from 'react'
import { textOf } from '../../../common/fields'
import type { SavedTable } from '../../../main/tables/board/save'
import type { RestaurantTable } from '../../../main/tables/types'
import { changesOf } from '../../shell/changes'
import { rendererApi } from '../../shell/client'
import { Button } from '../../shell/kit/buttons/Button'
import { Dialog } from '../../shell/kit/dialogs/Dialog'
import { Field } from '../../shell/kit/fields/Field'
import { NumberInput } from '../../shell/kit/fields/NumberInput'
import { leadThroughForm } from '../../shell/kit/fields/next-field'
import { Notice } from '../../shell/kit/notices/Notice'
import { notify } from '../../shell/kit/notices/notify'
import { useRun } from '../../shell/use-run'
import { tableNameOf } from '../words'

/** A stored table, or a new one that has no id yet. */
export type TableRecord = Partial<RestaurantTable>

type Props = {
  record: TableRecord
  capacity: number
  onClose(): void
  onSaved(table: SavedTable, opens: boolean): void
}

/** Number, name and seats of one table. Its account is nobody's to type. */
export function TableEditor({ record, capacity, onClose, onSaved }: Props) {
  const { busy, run, failure } = useRun()
  const [seats, setSeats] = useState(record.capacity ?? capacity)
  const opens = useRef(false)
  const stored = record.id !== undefined

  const save = (values: FormData) =>
    run(opens.current ? 'open' : 'save', async () => {
      const field = (name: string) => textOf(values.get(name))
      const named = { code: field('code'), name: field('name') }
      const typed = {
        capacity: Number(field('capacity')) || capacity,
        customer_name: field('customer_name'),
        notes: field('notes'),
      }
      const { id, customer_name, notes } = record
      const known = { ...record, customer_name: textOf(customer_name), notes: textOf(notes) }
      // The guests who sat there when it was opened may have left, and others come.
      const saved = await rendererApi.invoke('delivery:table:save', {
        ...named,
        ...(stored ? { id, ...changesOf(typed, known) } : { ...typed, sort_order: record.sort_order }),
      })
      notify(
        saved.restored ? `${tableNameOf(saved)} voltou com o histórico que tinha.` : `${tableNameOf(saved)} salva.`,
      )
      onSaved(saved, opens.current)
    })
  const press = (opening: boolean) => () => {
    opens.current = opening
  }

  return (
    <Dialog
      wide
      title={stored ? 'Editar mesa' : 'Criar uma mesa'}
      busy={busy !== ''}
      onClose={onClose}
      onSubmit={save}
      onKeyDown={leadThroughForm}
      initialFocus='[name="name"]'
      actions={
        <>
          <Button disabled={busy !== ''} onClick={onClose}>
            Cancelar
          </Button>
          <Button type="submit" busy={busy === 'save'} disabled={busy !== ''} onClick={press(false)}>
            {stored ? 'Salvar alterações' : 'Salvar como livre'}
          </Button>
          <Button
            type="submit"
            look="primary"
            busy={busy === 'open' && 'Abrindo...'}
            disabled={busy !== ''}
            onClick={press(true)}
          >
            Salvar e usar agora
          </Button>
        </>
      }
    >
      <p className="quiet">O cliente é opcional e será removido automaticamente depois do pagamento ou cancelamento.</p>
      <div className="fields">
        <Field
          label="Número / código"
          hint={stored ? 'O número permanece fixo para não duplicar a mesa.' : 'Número da mesa'}
        >
          <input className="input" name="code" defaultValue={record.code} readOnly={stored} required maxLength={20} />
        </Field>
        <Field label="Nome padrão">
          <input
            className="input"
            name="name"
            defaultValue={record.name}
            required
            maxLength={60}
            // What is only proposed gives way to the first key.
            onFocus={({ currentTarget }) => !stored && currentTarget.select()}
          />
        </Field>
        <Field label="Lugares">
          <NumberInput name="capacity" decimals={0} min={1} max={100} value={seats} onValueChange={setSeats} />
        </Field>
        <Field label="Nome do cliente (opcional)">
          <input
            className="input"
            name="customer_name"
            defaultValue={textOf(record.customer_name)}
            placeholder="Ex.: João"
          />
        </Field>
        <Field label="Observações" full>
          <input
            className="input"
            name="notes"
            defaultValue={textOf(record.notes)}
            placeholder="Ex.: mesa externa ou preferência"
          />
        </Field>
      </div>
      <Notice type="error">{failure.message}</Notice>
    </Dialog>
  )
}
