import { type ReactNode, useLayoutEffect, useRef } from 'react'
import type { Fields } from '../../../../common/fields'
import { DialogActions } from '../../../shell/kit/dialogs/Dialog'
import { mayLeave } from '../../../shell/kit/dialogs/may-leave'
import { focusField } from '../../../shell/kit/record/focus'
import { isChanged, RecordContext, type Refusal, useEdited } from '../../../shell/kit/record/record'
import { useSaving } from '../../../shell/kit/record/use-saving'
import { CustomerAssetModal } from './CustomerAssetModal'

type FormProps = {
  title: string
  eyebrow: string
  saveLabel: string
  /** What is edited; a new one begins with its blank record. */
  stored: Fields | undefined
  blank: Fields
  /** The name of the field where one begins. */
  first: string
  /** Answers a refusal of its own, or fails. */
  save(record: Fields, loaded: Fields): Promise<Refusal | undefined>
  refusalOf(failure: unknown, record: Fields): Refusal
  onClose(): void
  /** The fields, which write into the record around them. */
  children: ReactNode
}

/** A customer's vehicle or animal as a form. What is refused stays as it was typed, and is led to. */
export function CustomerAssetForm(props: FormProps) {
  const { stored, first, onClose } = props
  const { record, loaded, edit } = useEdited(() => {
    const first = stored ?? props.blank
    return { record: first, loaded: first }
  })
  const { busy, refusal, run } = useSaving()
  const form = useRef<HTMLFormElement>(null)
  useLayoutEffect(() => {
    if (refusal?.field) focusField(form.current, refusal.field)
  }, [refusal])

  async function leave() {
    if (busy) return
    const written = Object.keys(record).some(field => isChanged(record[field], loaded[field]))
    if (await mayLeave(written)) onClose()
  }

  return (
    <CustomerAssetModal
      title={props.title}
      eyebrow={props.eyebrow}
      initialFocus={`[name='${first}']`}
      onClose={leave}
      form={{
        ref: form,
        noValidate: true,
        onSubmit: event => {
          event.preventDefault()
          event.stopPropagation()
          run(
            () => props.save(record, loaded),
            failure => props.refusalOf(failure, record),
          )
        },
      }}
      footer={
        <DialogActions busy={busy} onCancel={onClose}>
          {props.saveLabel}
        </DialogActions>
      }
    >
      {/* Of something new everything is new: that is marked nowhere. */}
      <RecordContext value={{ record, loaded: stored ? loaded : record, edit, refusals: refusal ? [refusal] : [] }}>
        {props.children}
      </RecordContext>
    </CustomerAssetModal>
  )
}
