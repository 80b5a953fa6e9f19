import { type ReactNode, useState } from 'react'
import type { Fields } from '../../../../../common/fields'
import { useEnter } from '../../../../../ui/service-orders/use-enter'
import { askedField, errorMessage } from '../../../../../ui/shell/error-message'
import { mayLeave } from '../../../../../ui/shell/kit/dialogs/may-leave'
import { RecordDialog } from '../../../../../ui/shell/kit/record/RecordDialog'
import { isChanged, type Refusal, useEdited } from '../../../../../ui/shell/kit/record/record'
import { Sections } from '../../../../../ui/shell/kit/record/Sections'
import { useSaving } from '../../../../../ui/shell/kit/record/use-saving'

export type RecordPart<Id extends string> = {
  id: Id
  title: string
  /** What is typed in it: this is sent. */
  fields: readonly string[]
  /** What stands in its line while it is closed. */
  holds(record: Fields): string
  content: ReactNode
}

type Missing<Id extends string> = { tab: Id; field: string; message: string }

/** One record of the workshop in its parts. Of one that is stored only what was changed is sent. */
export function RecordEditor<Id extends string>({
  form,
  isNew,
  parts,
  opens,
  missing,
  onSave,
  onClose,
  ...dialog
}: {
  title: string
  /** As it stands when the editor opens. */
  form: Fields
  isNew: boolean
  parts: readonly RecordPart<Id>[]
  opens: NoInfer<Id>
  /** What nobody can be without, told before anything is sent. */
  missing(record: Fields): (Missing<NoInfer<Id>> | false)[]
  note: string
  saveLabel: string
  onSave(sent: Fields): Promise<void>
  onClose(): void
  summary: ReactNode
}) {
  const { loaded, record, edit } = useEdited(() => ({ loaded: form, record: form }))
  const [open, setOpen] = useState<Id | undefined>(opens)
  // Nobody is told of a mistake before having tried to save.
  const [checked, setChecked] = useState(false)
  const saving = useSaving<Id>()
  const enter = useEnter(parts, open, setOpen)
  const lacking = (): Refusal<Id>[] => missing(record).filter(refusal => refusal !== false)
  const refusals = [...(checked ? lacking() : []), ...(saving.refusal ? [saving.refusal] : [])]
  const fields = parts.flatMap(({ fields }) => fields)
  const changed = fields.filter(name => isChanged(record[name], loaded[name]))

  async function save(): Promise<Refusal<Id> | undefined> {
    setChecked(true)
    const [first] = lacking()
    if (first) return first
    const sent = Object.fromEntries((isNew ? fields : changed).map(name => [name, record[name]]))
    return saving.run(
      async () => {
        await onSave(sent)
        return undefined
      },
      failure => {
        const field = askedField(failure)
        return { message: errorMessage(failure), field, tab: parts.find(({ fields }) => fields.includes(field))?.id }
      },
    )
  }

  async function leave() {
    if (saving.busy) return
    if (await mayLeave(changed.length > 0)) onClose()
  }

  return (
    <RecordDialog
      {...dialog}
      record={record}
      loaded={loaded}
      edit={edit}
      refusals={refusals}
      parts={parts}
      onPart={setOpen}
      changes={isNew ? undefined : changed.length}
      busy={saving.busy && 'Salvando...'}
      onSave={save}
      onEscape={leave}
      onClose={onClose}
    >
      {/* biome-ignore lint/a11y/noStaticElementInteractions: the keys belong to the fields inside. */}
      <div ref={enter.place} onKeyDown={enter.onKeyDown}>
        <Sections
          open={open}
          onOpen={setOpen}
          sections={parts.map(({ id, title, fields, holds, content }) => ({
            id,
            title,
            holds: holds(record),
            changes: isNew ? 0 : fields.filter(name => changed.includes(name)).length,
            faults: refusals.filter(({ tab }) => tab === id).length,
            content,
          }))}
        />
      </div>
    </RecordDialog>
  )
}
