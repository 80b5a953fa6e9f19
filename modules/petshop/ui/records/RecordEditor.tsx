import { type ReactNode, useEffect, useState } from 'react'
import type { Fields } from '../../../../common/fields'
import { useEnter } from '../../../../ui/service-orders/use-enter'
import { mayLeave } from '../../../../ui/shell/kit/dialogs/may-leave'
import { focusField } from '../../../../ui/shell/kit/record/focus'
import { RecordDialog } from '../../../../ui/shell/kit/record/RecordDialog'
import { type Refusal, useEdited } from '../../../../ui/shell/kit/record/record'
import { Sections } from '../../../../ui/shell/kit/record/Sections'
import { useSaving } from '../../../../ui/shell/kit/record/use-saving'
import { changesIn } from '../frame/changes'
import { type Faults, refuseBy } from '../frame/refuse'
import { isWrittenIn } from './pet-entries'

export type Part = { id: string; title: string; holds: string; content: ReactNode }

/** A tutor or an animal in all its parts. The first one holds its fields; the others show what happened. */
export function RecordEditor({
  title,
  form,
  isNew,
  section,
  first,
  parts,
  note,
  saveLabel,
  save,
  faults,
  more,
  summary,
  onClose,
}: {
  title: string
  /** The fields as they are stored now. */
  form: Fields
  isNew: boolean
  /** The part that is open at first. */
  section?: string
  /** The field that is typed in next, where that isn't the first one. */
  first?: string
  parts: readonly [Part, ...Part[]]
  note: string
  saveLabel: string
  /** Gets all fields of a new record, else those that were touched here. Answers a refusal of its own, or fails. */
  save(fields: Fields, record: Fields): Promise<Refusal | undefined>
  faults: Faults
  more?: ReactNode
  summary: ReactNode
  onClose(): void
}) {
  const { record, loaded, edit, lay } = useEdited(() => ({ record: form, loaded: form }))
  const { busy, refusal, run } = useSaving()
  const [open, setOpen] = useState<string | undefined>(section ?? parts[0].id)
  const changes = Object.keys(changesIn(loaded, record)).length
  const refusals = refusal ? [refusal] : []

  // What changed elsewhere comes in; what was typed here stays.
  useEffect(
    () => lay(({ loaded, record }) => ({ loaded: form, record: { ...form, ...changesIn(loaded, record) } })),
    [form, lay],
  )

  const enter = useEnter(parts, open, openPart)
  const { place } = enter
  useEffect(() => {
    if (first) focusField(place.current!.closest('form'), first)
  }, [first, place])

  const submit = () =>
    run(async () => {
      const refused = await save(isNew ? record : changesIn(loaded, record), record)
      if (!refused) lay({ loaded: record, record })
      return refused
    }, refuseBy(faults)).then(refused => refused && { ...refused, tab: parts[0].id })

  /** An entry that was begun is kept by its part alone. */
  async function openPart(next: string | undefined) {
    if (!isWrittenIn(place.current) || (await mayLeave(true, 'nesta parte'))) setOpen(next)
  }

  async function leave() {
    if (busy) return
    if (await mayLeave(!!changes || isWrittenIn(place.current), 'nesta ficha')) onClose()
  }

  return (
    <RecordDialog
      title={title}
      record={record}
      loaded={loaded}
      edit={edit}
      refusals={refusals}
      parts={parts}
      onPart={openPart}
      changes={isNew ? undefined : changes}
      note={note}
      saveLabel={saveLabel}
      busy={busy && 'Salvando...'}
      onSave={submit}
      onEscape={leave}
      onClose={onClose}
      closeLabel={isNew || changes ? 'Cancelar' : 'Fechar'}
      more={more}
      summary={summary}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the fields inside. */}
      <div ref={place} onKeyDown={enter.onKeyDown}>
        <Sections
          sections={parts.map((part, at) => ({
            ...part,
            changes: at || isNew ? 0 : changes,
            faults: at ? 0 : refusals.filter(({ field }) => field).length,
          }))}
          open={open}
          onOpen={openPart}
        />
      </div>
    </RecordDialog>
  )
}
