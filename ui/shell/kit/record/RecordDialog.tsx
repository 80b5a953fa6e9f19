import './record.css'
import { type ReactNode, useLayoutEffect, useMemo, useRef, useState } from 'react'
import { Button } from '../buttons/Button'
import { Icon } from '../buttons/Icon'
import { NextStep } from '../buttons/NextStep'
import { Modal } from '../dialogs/Modal'
import { leadToNextField } from '../fields/next-field'
import { noticeIcons } from '../notices/Notice'
import { focusField } from './focus'
import { changesText, type EditedRecord, RecordContext, type Refusal } from './record'
import { useEscapeFromFigures } from './use-escape-from-figures'

type RecordDialogProps<Part extends string> = EditedRecord & {
  title: string
  className?: string
  /** Its parts in their order: Ctrl with a number opens one. */
  parts: readonly { id: Part }[]
  onPart(part: NoInfer<Part>): void
  /** How many fields a save would change. A new record has none: it is saved whole. */
  changes?: number
  /** Said while nothing is wrong. */
  note: string
  saveLabel: string
  /** What it says meanwhile; false while nothing is saved. */
  busy: string | false
  onSave(): Promise<Refusal<Part> | undefined>
  onClose(): void
  closeLabel?: string
  /** Else it closes like the button. */
  onEscape?(): void
  /** What else can be done with the record, beside closing it. */
  more?: ReactNode
  /** The parts themselves, the open one in a `.record-part`. */
  children: ReactNode
  /** Beside them: what it all comes to. */
  summary: ReactNode
}

/** One record in all its parts. Nothing of it is stored before the corner is pressed. */
export function RecordDialog<Part extends string>(props: RecordDialogProps<Part>) {
  const { record, loaded, edit, refusals, parts, onPart, changes, busy } = props
  // Of a new record everything is new: that is marked nowhere.
  const before = changes === undefined ? record : loaded
  const context = useMemo(() => ({ record, loaded: before, edit, refusals }), [record, before, edit, refusals])
  const form = useRef<HTMLFormElement>(null)
  const figures = useEscapeFromFigures()
  // The field is there once its part is drawn.
  const [sought, seek] = useState<{ field?: string }>()
  useLayoutEffect(() => {
    if (sought) focusField(form.current, sought.field)
  }, [sought])

  async function submit() {
    if (changes === 0) return
    const wrong = await props.onSave()
    if (wrong?.tab) onPart(wrong.tab)
    seek(wrong)
  }

  const close = () => !busy && props.onClose()
  const faults = refusals.filter(({ field }) => field).length
  const toCorrect = faults > 0 && `${faults} campo${faults > 1 ? 's' : ''} a corrigir antes`
  const state = changes !== undefined && (changesText(changes) || 'nada foi alterado')
  return (
    <RecordContext value={context}>
      <Modal
        title={props.title}
        extraWide
        className={`desk record-editor ${props.className ?? ''}`.trim()}
        onClose={close}
        onEscape={props.onEscape}
        onKeyDown={event => {
          figures.onKeyDown(event)
          if (event.key === 'Enter' && event.ctrlKey) {
            event.preventDefault()
            submit()
          }
          const wanted = event.ctrlKey && !event.altKey && parts[Number(event.key) - 1]
          if (!wanted) return
          event.preventDefault()
          onPart(wanted.id)
          seek({})
        }}
        form={{
          ref: form,
          noValidate: true,
          'aria-busy': !!busy,
          onSubmit: event => {
            event.preventDefault()
            event.stopPropagation()
            // A dialog over this one may have a form of its own.
            if (event.target === event.currentTarget) submit()
          },
          // Scanners end with Enter: it leads on, and never saves.
          onKeyDown: event => {
            if (event.key !== 'Enter' || event.ctrlKey) return
            leadToNextField(event)
            if ((event.target as HTMLButtonElement).type === 'submit') event.preventDefault()
          },
          ...figures.form,
        }}
        footer={
          <>
            {refusals[0] ? (
              <p role="alert" className="loss save-state">
                <Icon of={noticeIcons.error} />
                {refusals[0].message}
              </p>
            ) : (
              <p className="quiet">{props.note}</p>
            )}
            {props.more}
            <Button disabled={!!busy} onClick={close}>
              {props.closeLabel ?? 'Cancelar'}
            </Button>
            <NextStep
              type="submit"
              shortcut="Ctrl+Enter"
              busy={busy}
              disabled={changes === 0}
              hint={[state, toCorrect].filter(Boolean).join(' • ')}
            >
              {props.saveLabel}
            </NextStep>
          </>
        }
      >
        <div className="work" inert={!!busy}>
          {props.children}
        </div>
        {props.summary}
      </Modal>
    </RecordContext>
  )
}
