import { Plus, X } from 'lucide-react'
import { useState } from 'react'
import { Button } from '../../../../../ui/shell/kit/buttons/Button'
import { IconButton } from '../../../../../ui/shell/kit/buttons/IconButton'
import { Check } from '../../../../../ui/shell/kit/choices/Check'
import { TextAreaField } from '../../../../../ui/shell/kit/record/fields'
import { useRecord } from '../../../../../ui/shell/kit/record/record'
import type { CheckEntry } from '../../../main/records'
import { checklistIn } from '../form'
import type { ShopOptions } from '../use-options'

const most = 100

/** The device as it came in: what its customer says, and what is seen before anybody opens it. */
export function DefectPart({ options }: { options: ShopOptions }) {
  return (
    <>
      <p className="remark">Registre o estado real antes de iniciar o reparo.</p>
      <div className="fields">
        <TextAreaField name="reportedDefect" label="Defeito relatado" rows={3} full={false} required />
        <TextAreaField
          name="deviceCondition"
          label="Condição física / avarias"
          rows={3}
          full={false}
          placeholder="Riscos, trincas, amassados..."
        />
      </div>
      <Checklist options={options} />
    </>
  )
}

function Checklist({ options }: { options: ShopOptions }) {
  const { record, edit } = useRecord()
  const [editing, setEditing] = useState(false)
  const entries = checklistIn(record)
  const put = (checklist: readonly CheckEntry[]) => edit({ checklist })
  const change = (at: number, fields: Partial<CheckEntry>) =>
    put(entries.map((entry, place) => (place === at ? { ...entry, ...fields } : entry)))
  return (
    <section>
      <p className="remark">Marque as condições encontradas no aparelho.</p>
      <div className="repair-checklist">
        {entries.map((entry, at) => {
          const name = entry.label || `Marcar item ${at + 1}`
          const box = (
            <Check
              aria-label={editing ? name : undefined}
              checked={entry.checked}
              onChange={checked => change(at, { checked })}
            >
              {editing ? '' : name}
            </Check>
          )
          return (
            // biome-ignore lint/suspicious/noArrayIndexKey: an entry is known by its place alone.
            <div key={at}>
              {box}
              {editing && (
                <>
                  <input
                    className="input"
                    name="checklist"
                    aria-label={`Item ${at + 1} do checklist`}
                    maxLength={80}
                    placeholder="Ex.: Tela quebrada"
                    autoComplete="off"
                    value={entry.label}
                    onChange={event => change(at, { label: event.target.value })}
                  />
                  <IconButton icon={X} label={`Remover ${name}`} onClick={() => put(entries.toSpliced(at, 1))} />
                </>
              )}
            </div>
          )
        })}
      </div>
      <div className="more">
        <Button look="ghost" onClick={() => setEditing(!editing)}>
          {editing ? 'Concluir edição' : 'Personalizar checklist'}
        </Button>
        {editing && (
          <>
            <Button
              look="ghost"
              icon={Plus}
              disabled={entries.length >= most}
              onClick={() => put([...entries, { label: '', checked: false }])}
            >
              Adicionar item
            </Button>
            <Button
              look="ghost"
              disabled={options.busy}
              onClick={() =>
                options.save(
                  { checklist: entries.map(({ label }) => label) },
                  'Checklist padrão salvo para as próximas OS.',
                )
              }
            >
              Usar como padrão nas próximas OS
            </Button>
          </>
        )}
      </div>
      {editing && (
        <p className="remark">
          As alterações desta OS ficam gravadas ao salvar a ordem. O padrão não altera ordens anteriores.
        </p>
      )}
    </section>
  )
}
